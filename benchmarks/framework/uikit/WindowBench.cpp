#include <array>
#include <benchmark/benchmark.h>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "benchmarks/framework/uikit/BenchScreen.h"
#include "framework/uikit/text/TextField.h"

namespace Kui {
namespace {

constexpr int Rows = 100;
constexpr int Nodes = 5 * Rows;

// A window with a hundred rows, each with a picture, two texts and a coloured area.
PackagePlan WindowPlan() {
    PackagePlan plan = BenchPackage();
    ComponentPlan row{.Path = "row", .Size = {600, 40}};
    row.Children = {BenchChild(NodeKind::Graph, "back", {0, 0}), BenchChild(NodeKind::Image, "icon", {4, 4}),
                    BenchChild(NodeKind::Text, "A name", {40, 0}),
                    BenchChild(NodeKind::Text, "12,480", {300, 0})};
    ComponentPlan window{.Path = "Wnd", .Size = {1920, 1080}};
    for (int i = 0; i < Rows; ++i) {
        NodePlan node{.Kind = NodeKind::Component, .Name = "row" + std::to_string(i)};
        node.Position = {static_cast<float>(i / 25 * 480), static_cast<float>(i % 25 * 42)};
        node.Item = "ui://Test/row";
        window.Children.push_back(node);
    }
    plan.Components = {row, window};
    return plan;
}

struct Screen : BenchScreen {
    Screen() : BenchScreen(WindowPlan()) {}
    Ref<Component> Make() { return root->Packages().Create("ui://Test/Wnd"); }
};

void BuildWindowOf500Nodes(benchmark::State& state) {
    Screen screen;
    for (auto _ : state) benchmark::DoNotOptimize(screen.Make());
}
BENCHMARK(BuildWindowOf500Nodes)->Unit(benchmark::kMicrosecond);

void Make500ObjectsOfThatSize(benchmark::State& state) {
    struct Object {
        std::string Name;
        std::array<char, sizeof(TextField) - sizeof(std::string)> Rest{};
    };
    for (auto _ : state) {
        std::vector<std::shared_ptr<Object>> objects;
        for (int i = 0; i < Nodes; ++i) {
            objects.push_back(std::make_shared<Object>());
            objects.back()->Name = "the name of one of them";
        }
        benchmark::DoNotOptimize(objects.data());
    }
}
BENCHMARK(Make500ObjectsOfThatSize)->Unit(benchmark::kMicrosecond);

void Frames(benchmark::State& state, bool changes) {
    Screen screen;
    const auto window = screen.Make();
    screen.root->AddChild(window);
    screen.root->Picture();
    screen.root->DrawAgain();
    screen.root->Picture();
    const std::int64_t before = AllocationCount();
    for (auto _ : state) {
        if (changes) screen.root->DrawAgain();
        screen.root->Step(0.016, 0.016);
        benchmark::DoNotOptimize(screen.root->Picture().Points.data());
    }
    state.counters["allocations"] = benchmark::Counter(static_cast<double>(AllocationCount() - before),
                                                       benchmark::Counter::kAvgIterations);
    state.counters["draw calls"] = static_cast<double>(screen.root->Picture().Layers.size());
}
void FrameInWhichNothingChanges(benchmark::State& state) {
    Frames(state, false);
}
BENCHMARK(FrameInWhichNothingChanges);
void FrameInWhichAllIsDrawnAgain(benchmark::State& state) {
    Frames(state, true);
}
BENCHMARK(FrameInWhichAllIsDrawnAgain)->Unit(benchmark::kMicrosecond);

void WalkOver500Flags(benchmark::State& state) {
    std::vector<std::unique_ptr<std::array<bool, sizeof(TextField)>>> objects;
    for (int i = 0; i < Nodes; ++i)
        objects.push_back(std::make_unique<std::array<bool, sizeof(TextField)>>());
    for (auto _ : state) {
        int count = 0;
        for (const auto& object : objects) count += (*object)[100];
        benchmark::DoNotOptimize(count);
    }
}
BENCHMARK(WalkOver500Flags);

}  // namespace
}  // namespace Kui
