#include <array>
#include <benchmark/benchmark.h>
#include <fstream>
#include <iterator>

#include "benchmarks/framework/geometry/AllocationCount.h"
#include "framework/uikit/nodes/Root.h"
#include "framework/uikit/text/TextField.h"

namespace Kui {
namespace {

constexpr int Rows = 100;
constexpr int Nodes = 5 * Rows;

// A hundred rows, each with a picture, two texts and a colour.
PackagePlan WindowPlan() {
    PackagePlan plan{.Name = "Test", .Sheets = {{256, 256}}};
    plan.Styles.push_back({.Name = "body", .Size = 28});
    plan.Pictures.push_back({.Path = "face", .X = 10, .Y = 10, .Width = 64, .Height = 64, .Size = {32, 32}});
    const auto child = [](NodeKind kind, const char* name, const Vector2& place) {
        NodePlan node{.Kind = kind, .Name = name, .Position = place, .Size = {200, 40}};
        if (kind == NodeKind::Text) node.Text = name, node.Style = "body";
        if (kind == NodeKind::Image) node.Icon = "ui://Test/face", node.Size = {32, 32};
        node.Colour = {255, 255, 255, 255};
        return node;
    };
    ComponentPlan row{.Path = "row", .Size = {600, 40}};
    row.Children = {child(NodeKind::Graph, "back", {0, 0}), child(NodeKind::Image, "icon", {4, 4}),
                    child(NodeKind::Text, "A name", {40, 0}), child(NodeKind::Text, "12,480", {300, 0})};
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

struct Screen {
    Screen() {
        const auto texture = Engine::Texture::Create(256, 256);
        root->Packages().Add(WritePackage(WindowPlan()), "Test", [=](const std::string&, const std::string&) {
            return Varnis::Task<std::shared_ptr<Engine::Asset>>::FromResult(texture);
        });
    }
    static Fonts::Font OpenFont() {
        std::ifstream file("tests/platform/fonts/Small.font", std::ios::binary);
        const std::vector<std::uint8_t> bytes{std::istreambuf_iterator<char>(file), {}};
        return Fonts::Font(Fonts::ReadFont(bytes));
    }
    Ref<Component> Make() { return root->Packages().Create("ui://Test/Wnd"); }

    Fonts::Font font = OpenFont();
    const Ref<Root> root = MakeRef<Root>(font);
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
