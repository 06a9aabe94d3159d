// Ways from corner to corner of a map with random walls, through a graph of nodes, and beside it those of a
// plain search on arrays with the same costs and the same estimate.
//
// `cost` is that of the way found, and equal in both. `steps` counts its way points, and `allocations` what a
// search takes from the heap once there was one.

#include <algorithm>
#include <benchmark/benchmark.h>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <memory>
#include <queue>
#include <random>
#include <utility>
#include <vector>

#include "benchmarks/framework/geometry/AllocationCount.h"
#include "framework/spatial/astar/Astar.h"

namespace {

using namespace Varnis;

constexpr int kSize = 1000;

struct Place {
    int x;
    int y;
};
constexpr Place kSteps[] = {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}};

// The costs of both: a step to one of eight neighbours costs its length, and nothing is shorter than the way
// over an empty map.
float Distance(Place a, Place b) {
    const int x = std::abs(a.x - b.x);
    const int y = std::abs(a.y - b.y);
    return static_cast<float>(std::max(x, y)) + (std::sqrt(2.0F) - 1) * static_cast<float>(std::min(x, y));
}

std::size_t IndexOf(Place place) {
    return static_cast<std::size_t>(place.y) * kSize + static_cast<std::size_t>(place.x);
}

// One place in four is a wall.
struct Map {
    Map() : isFree(static_cast<std::size_t>(kSize) * kSize) {
        std::mt19937 random(1);
        for (std::size_t i = 0; i < isFree.size(); ++i) isFree[i] = random() % 4 != 0;
        isFree.front() = isFree.back() = true;
    }
    bool IsFree(Place place) const {
        return place.x >= 0 && place.y >= 0 && place.x < kSize && place.y < kSize && isFree[IndexOf(place)];
    }

    std::vector<char> isFree;
};

// It keeps its arrays, too, and clears them for each search.
class PlainSearch {
public:
    explicit PlainSearch(const Map& map) : map_(map) {}

    // What the way costs.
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

class Node : public Astar::IMapNode {
public:
    Node(const std::vector<std::unique_ptr<Node>>& nodes, Place place) : place(place), nodes_(nodes) {}

    int CloseAreaIndex() const override { return area_; }
    void SetCloseAreaIndex(int index) override { area_ = index; }
    Value Tag() const override { return {}; }
    void SetTag(Value) override {}
    int NextCount() const override {
        int count = 0;
        ForEachNext([&](IMapNode&) { ++count; });
        return count;
    }
    bool ForEachNext(VisitorRef<IMapNode&> action) const override {
        for (const Place& step : kSteps) {
            const Place next{place.x + step.x, place.y + step.y};
            if (next.x < 0 || next.y < 0 || next.x >= kSize || next.y >= kSize) continue;
            Node* const node = nodes_[IndexOf(next)].get();
            if (node != nullptr && action(*node)) return true;
        }
        return false;
    }
    bool TestCross(const IMapNode&) const override { return true; }
    float GetFatherG(const IMapNode& father) const override { return GetTargetH(father); }
    float GetTargetH(const IMapNode& target) const override {
        return Distance(place, static_cast<const Node&>(target).place);
    }
    void Dispose() override {}

    const Place place;
    Astar::ITempMapNode* record = nullptr;

private:
    // Null at walls.
    const std::vector<std::unique_ptr<Node>>& nodes_;
    int area_ = 0;
};

class Graph : public Astar::IAstarGraph<Node> {
public:
    explicit Graph(const Map& map) : nodes_(map.isFree.size()) {
        for (int y = 0; y < kSize; ++y) {
            for (int x = 0; x < kSize; ++x) {
                if (!map.IsFree({x, y})) continue;
                nodes_[IndexOf({x, y})] = std::make_unique<Node>(nodes_, Place{x, y});
                ++count_;
            }
        }
    }

    int TotalNodeCount() const override { return count_; }
    void ForEachNodes(VisitorRef<Node&> action) const override {
        for (const auto& node : nodes_)
            if (node != nullptr && action(*node)) return;
    }
    void Dispose() override {}

    Node& At(Place place) const { return *nodes_[IndexOf(place)]; }

private:
    std::vector<std::unique_ptr<Node>> nodes_;
    int count_ = 0;
};

struct WayPoint : Astar::IWayPoint<Node, WayPoint> {
    using IWayPoint::IWayPoint;
    bool PosEquals(const WayPoint& w) const override { return Node == w.Node; }
};

class GraphSearch : public Astar::Astar<Node, WayPoint> {
public:
    explicit GraphSearch(const Ref<Graph>& graph) {
        InitGraph(graph);
        InitCloseArea(*graph, nullptr);
    }
    Ref<WayPoint> GenWayPoint(Node& node) override { return MakeRef<WayPoint>(node); }
    Ref<WayPoint> Find(Node& from, Node& to) { return FindPath(from, to, nullptr); }

protected:
    void SetTempNode(::Varnis::Astar::IMapNode& node, ::Varnis::Astar::ITempMapNode& temp) override {
        static_cast<Node&>(node).record = &temp;
    }
    ::Varnis::Astar::ITempMapNode* GetTempNode(const ::Varnis::Astar::IMapNode& node) const override {
        return static_cast<const Node&>(node).record;
    }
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
    const Ref<Graph> graph = MakeRef<Graph>(Map());
    GraphSearch search(graph);
    Ref<WayPoint> way = search.Find(graph->At(kTo), graph->At(kFrom));

    const std::int64_t before = AllocationCount();
    for (auto _ : state) way = search.Find(graph->At(kFrom), graph->At(kTo));
    state.counters["allocations"] = benchmark::Counter(static_cast<double>(AllocationCount() - before),
                                                       benchmark::Counter::kAvgIterations);
    state.counters["steps"] = way->ToArray().Count();
    float cost = 0;
    for (WayPoint& step : *way)
        if (const Ref<WayPoint> before = step.Prev()) cost += step.Node->GetFatherG(*before->Node);
    state.counters["cost"] = cost;
}
BENCHMARK(SearchArrays)->Unit(benchmark::kMillisecond);
BENCHMARK(SearchGraph)->Unit(benchmark::kMillisecond);

}  // namespace
