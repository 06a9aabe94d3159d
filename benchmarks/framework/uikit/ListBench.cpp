#include <array>
#include <benchmark/benchmark.h>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "benchmarks/framework/uikit/BenchScreen.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/lists/Scroller.h"

namespace Kui {
namespace {

constexpr int Rows = 10000;

// A list as large as the screen, whose rows have a picture and two texts.
PackagePlan ListWindowPlan() {
    PackagePlan plan = BenchPackage();
    plan.Pictures.push_back(plan.Pictures.front());
    plan.Pictures.back().Path = "head";
    ComponentPlan row{.Path = "row", .Size = {1200, 80}};
    row.Children = {BenchChild(NodeKind::Image, "icon", {8, 8}),
                    BenchChild(NodeKind::Text, "name", {100, 20}),
                    BenchChild(NodeKind::Text, "score", {800, 20})};
    NodePlan list{.Kind = NodeKind::List, .Name = "list", .Size = {1200, 1080}};
    list.List.push_back({.Row = "ui://Test/row", .Gap = {0, 8}, .Rows = {}});
    ComponentPlan window{.Path = "Wnd", .Size = {1920, 1080}};
    window.Children = {list};
    plan.Components = {row, window};
    return plan;
}

struct ScrolledList {
    ScrolledList() : screen(ListWindowPlan()) {
        window = screen.root->Packages().Create("ui://Test/Wnd");
        list = window->Child<List>("list");
        const std::array<std::string, 2> icons = {"ui://Test/face", "ui://Test/head"};
        list->OnRender().Add([icons](int index, const Ref<Component>& row) {
            row->ChildAt(0)->SetIcon(icons[index / 2 % 2]);
            row->ChildAt(1)->SetText("A name " + std::to_string(index));
            row->ChildAt(2)->SetText(std::to_string(index * 37 % 9000));
        });
        list->SetVirtual();
        list->SetCount(Rows);
        screen.root->AddChild(window);
    }
    void Frame() {
        place = place > 800000 ? 400000 : place + 31;
        list->Scrolling()->ScrollTo({0, place});
        screen.root->Step(0.016, 0.016);
        benchmark::DoNotOptimize(screen.root->Picture().Points.data());
    }

    BenchScreen screen;
    Ref<Component> window;
    Ref<List> list;
    float place = 400000;
};

void FrameOfScrollingThrough10000Rows(benchmark::State& state) {
    ScrolledList scrolled;
    for (int i = 0; i < 200; ++i) scrolled.Frame();
    const std::int64_t before = AllocationCount();
    for (auto _ : state) scrolled.Frame();
    state.counters["allocations"] = benchmark::Counter(static_cast<double>(AllocationCount() - before),
                                                       benchmark::Counter::kAvgIterations);
    state.counters["draw calls"] = static_cast<double>(scrolled.screen.root->Picture().Layers.size());
}
BENCHMARK(FrameOfScrollingThrough10000Rows)->Unit(benchmark::kMicrosecond);

void WriteTheSameVertices(benchmark::State& state) {
    ScrolledList scrolled;
    scrolled.Frame();
    const Engine::Overlay shown = scrolled.screen.root->Picture();
    Engine::Overlay written;
    for (auto _ : state) {
        written.Clear();
        for (const Engine::Overlay::Point& point : shown.Points) written.Points.push_back(point);
        for (const std::uint32_t corner : shown.Triangles) written.Triangles.push_back(corner);
        benchmark::DoNotOptimize(written.Points.data());
        benchmark::DoNotOptimize(written.Triangles.data());
    }
    state.counters["vertices"] = static_cast<double>(shown.Points.size());
}
BENCHMARK(WriteTheSameVertices)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Kui
