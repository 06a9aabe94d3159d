// Both path finders search from corner to corner of a million cells, of which one in four is a wall. The
// yardstick is a plain graph with the same walls and costs, whose search visits the same nodes.
//
// `steps` counts the way points. `cost` is the cost of the path. `bytes` is the memory that the path finder
// adds for each cell.

#include <benchmark/benchmark.h>
#include <cstddef>
#include <malloc.h>

#include "benchmarks/framework/spatial/astar/MapGraph.h"
#include "benchmarks/framework/voxel/Landscape.h"
#include "framework/voxel/paths/SpaceAstar.h"
#include "framework/voxel/paths/VoxelAstar.h"

namespace {

using namespace Varnis;
using namespace Varnis::Voxel::Data;
using Geometry::Terrain::ITerrainWayPoint;

constexpr Place kFrom{0, 0};
constexpr Place kTo{kSize - 1, kSize - 1};

// The squared distance, divided by the weight of a node: nodes with many neighbours cost less.
struct VoxelCosts {
    template <class Node>
    static float Between(const Node& node, const Node& other) {
        const auto x = static_cast<float>(node.place.x - other.place.x);
        const auto y = static_cast<float>(node.place.y - other.place.y);
        return (x * x + y * y) / node.weight;
    }
};

void SearchGraph(benchmark::State& state) {
    const auto graph = MakeRef<MapGraph<VoxelCosts>>(Map());
    graph->ForEachNodes([](MapNode<VoxelCosts>& node) {
        int weight = node.NextCount();
        node.ForEachNext([&](const Astar::IMapNode& next) { weight += next.NextCount() - 1; });
        node.weight = static_cast<float>(weight);
    });
    MapSearch<VoxelCosts> search(graph);
    Ref<MapStep<VoxelCosts>> way = search.Find(graph->At(kTo), graph->At(kFrom));
    for (auto _ : state) way = search.Find(graph->At(kFrom), graph->At(kTo));
    state.counters["steps"] = way->ToArray().Count();
}

template <class PathFinder>
void Search(benchmark::State& state, bool hasWalls) {
    const Map map;
    const auto terrain = MakeLandscape([](int, int) { return 0.0F; },
                                       [&](int x, int y) {
                                           return hasWalls && !map.IsFree({x, y}) ? 0xFF000000 : 0xFF00FF00;
                                       });
    const std::size_t before = mallinfo2().uordblks + mallinfo2().hblkhd;
    const auto astar = MakeRef<PathFinder>(terrain);
    const std::size_t after = mallinfo2().uordblks + mallinfo2().hblkhd;
    VoxelLayer* const from = terrain->GetVoxelLayer(kFrom.x, kFrom.y, 0);
    VoxelLayer* const to = terrain->GetVoxelLayer(kTo.x, kTo.y, 0);

    Ref<ITerrainWayPoint> way = astar->FindPathByLayer(to, from);
    for (auto _ : state) way = astar->FindPathByLayer(from, to);
    int steps = 0;
    for (Ref<ITerrainWayPoint> point = way; point; point = point->Next()) ++steps;
    state.counters["steps"] = steps;
    state.counters["bytes"] = static_cast<double>(after - before) / (kSize * kSize);
}
void SearchLayers(benchmark::State& state) {
    Search<PathFinder::VoxelAstar>(state, true);
}
void SearchSpaces(benchmark::State& state) {
    Search<PathFinder::SpaceAstar>(state, true);
}
void SearchOpenSpaces(benchmark::State& state) {
    Search<PathFinder::SpaceAstar>(state, false);
}
BENCHMARK(SearchGraph)->Unit(benchmark::kMillisecond);
BENCHMARK(SearchLayers)->Unit(benchmark::kMillisecond);
BENCHMARK(SearchSpaces)->Unit(benchmark::kMillisecond);
BENCHMARK(SearchOpenSpaces)->Unit(benchmark::kMillisecond);

}  // namespace
