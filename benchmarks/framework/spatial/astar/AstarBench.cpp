// Searches paths from corner to corner of a map with random walls, in a graph of nodes. The yardstick
// searches on plain arrays, with the same costs and the same estimate.
//
// `cost` is the cost of the path, and has to be the same in both. `steps` counts its way points.
// `allocations` counts those of one search, after a first one.

#include <algorithm>
#include <benchmark/benchmark.h>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <queue>
#include <utility>
#include <vector>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "benchmarks/framework/spatial/astar/MapGraph.h"

namespace {

using namespace Varnis;

// Costs for both searches. A step to one of the eight neighbours costs its length, and the estimate is the
// length of the path on an empty map.
float Distance(Place a, Place b) {
    const int x = std::abs(a.x - b.x);
    const int y = std::abs(a.y - b.y);
    return static_cast<float>(std::max(x, y)) + (std::sqrt(2.0F) - 1) * static_cast<float>(std::min(x, y));
}
struct Lengths {
    template <class Node>
    static float Between(const Node& node, const Node& other) {
        return Distance(node.place, other.place);
    }
};

// A search on plain arrays. Like the graph, it keeps its memory from one search to the next.
class PlainSearch {
public:
    explicit PlainSearch(const Map& map) : map_(map) {}

    // Returns the cost of the path.
    float Find(Place from, Place to) {
        costs_.assign(map_.isFree.size(), std::numeric_limits<float>::infinity());
        fathers_.assign(map_.isFree.size(), -1);
        isDone_.assign(map_.isFree.size(), false);
        std::priority_queue<Open, std::vector<Open>, std::greater<>> open;

        costs_[IndexOf(from)] = 0;
        open.emplace(Distance(from, to), IndexOf(from));
        while (!open.empty()) {
            const std::size_t index = open.top().second;
            open.pop();
            if (std::exchange(isDone_[index], true)) continue;
            if (index == IndexOf(to)) break;
            const Place place{static_cast<int>(index % kSize), static_cast<int>(index / kSize)};
            for (const Place& step : kSteps) {
                const Place next{place.x + step.x, place.y + step.y};
                if (!map_.IsFree(next) || isDone_[IndexOf(next)]) continue;
                const float cost = costs_[index] + Distance(place, next);
                if (cost >= costs_[IndexOf(next)]) continue;
                costs_[IndexOf(next)] = cost;
                fathers_[IndexOf(next)] = static_cast<std::int32_t>(index);
                open.emplace(cost + Distance(next, to), IndexOf(next));
            }
        }
        way_.clear();
        for (std::int32_t at = static_cast<std::int32_t>(IndexOf(to)); at >= 0; at = fathers_[at])
            way_.push_back(at);
        return costs_[IndexOf(to)];
    }

private:
    using Open = std::pair<float, std::int32_t>;

    const Map& map_;
    std::vector<float> costs_;
    std::vector<std::int32_t> fathers_;
    std::vector<char> isDone_;
    std::vector<std::int32_t> way_;
};

constexpr Place kFrom{0, 0};
constexpr Place kTo{kSize - 1, kSize - 1};

void SearchArrays(benchmark::State& state) {
    const Map map;
    PlainSearch search(map);
    float cost = search.Find(kTo, kFrom);
    for (auto _ : state) cost = search.Find(kFrom, kTo);
    state.counters["cost"] = cost;
}
void SearchGraph(benchmark::State& state) {
    const Ref<MapGraph<Lengths>> graph = MakeRef<MapGraph<Lengths>>(Map());
    MapSearch<Lengths> search(graph);
    Ref<MapStep<Lengths>> way = search.Find(graph->At(kTo), graph->At(kFrom));

    const std::int64_t before = AllocationCount();
    for (auto _ : state) way = search.Find(graph->At(kFrom), graph->At(kTo));
    state.counters["allocations"] = benchmark::Counter(static_cast<double>(AllocationCount() - before),
                                                       benchmark::Counter::kAvgIterations);
    state.counters["steps"] = way->ToArray().Count();
    float cost = 0;
    for (MapStep<Lengths>& step : *way)
        if (const Ref<MapStep<Lengths>> before = step.Prev()) cost += step.Node->GetFatherG(*before->Node);
    state.counters["cost"] = cost;
}
BENCHMARK(SearchArrays)->Unit(benchmark::kMillisecond);
BENCHMARK(SearchGraph)->Unit(benchmark::kMillisecond);

}  // namespace
