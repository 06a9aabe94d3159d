/*
 * Runs whole frames of a scene graph without a window, on a canvas and a graphics context that
 * stand in for real ones. Each frame turns some nodes, then updates and paints the canvas.
 * Allocations and calls of the context are reported beside the time.
 */
#include <benchmark/benchmark.h>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "framework/gui/display/CountingGraphics.h"
#include "framework/gui/scenegraph/DisplayRoot.h"

namespace Varnis::GUI::SceneGraph {
namespace {

using Geometry::Matrix;
using Geometry::Vector2;

constexpr int Nodes = 10000;
constexpr int InGroup = 100;

class CountingCanvas : public IDisplayCanvas {
public:
    Vector2 Size() const override { return {1280, 720}; }
    // Outside all nodes, so that picking has to test each of them.
    Vector2 MouseLocation() const override { return {0, 0}; }
    // Nothing to ask for, since the benchmark paints in each frame anyway.
    void RequestRepaint() override {}
    // Runs the action at once on the calling thread, so no work is left for a later frame.
    void Invoke(std::function<void()> action) override { action(); }
};

class Square : public DisplayNode {
protected:
    void OnDrawBegin(const GraphicsArgs& args) override { args.Graphics.FillRect(0, 0, 10, 10); }
    // The hit area is the square that is drawn, without its right and lower edges: (0, 0) hits and
    // (10, 5) does not.
    bool OnHitTest(const Vector2& point) override {
        return point.X >= 0 && point.X < 10 && point.Y >= 0 && point.Y < 10;
    }
};

// A frame with groups of squares, one in ten of them clickable: update, both drawing passes and picking.
void FrameOfNodes(benchmark::State& state) {
    CountingCanvas canvas;
    DisplayRoot root(canvas);
    std::vector<Ref<DisplayNode>> moving;
    for (int i = 0; i < Nodes / InGroup; ++i) {
        const auto group = MakeRef<DisplayNode>();
        group->SetPosition({static_cast<float>(i), 0, 0});
        root.AddChild(group);
        // Starts at 1 because the group is a node itself. A group and its 99 squares make 100
        // nodes, and 100 groups make 10,000, not counting the root.
        for (int k = 1; k < InGroup; ++k) {
            const auto square = MakeRef<Square>();
            square->SetPosition({static_cast<float>(k) * 5, static_cast<float>(i) * 3, 0});
            // True for 10, 20 and so on to 90, which makes nine clickable squares in each group
            // and 900 in all.
            if (k % 10 == 0) square->Components().AddComponent(MakeRef<RectInteracviteComponent>());
            group->AddChild(square);
            // The first square of each group turns in each frame, so 100 nodes keep changing while
            // the others stay as they are.
            if (k == 1) moving.push_back(square);
        }
    }
    Display::CountingGraphics graphics;
    float angle = 0;
    const auto frame = [&] {
        angle += 0.01f;
        for (const auto& node : moving) node->SetRotation(angle);
        canvas.Update(canvas);
        canvas.Paint(canvas, graphics);
    };
    // The first frame runs before the count, so that what is allocated only once does not show up
    // in it.
    frame();
    const auto before = AllocationCount();
    for (auto _ : state) frame();
    state.counters["allocations"] = static_cast<double>(AllocationCount() - before);
    // The context has counted since that first frame, hence one more than the iterations.
    state.counters["calls of the context"] =
        static_cast<double>(graphics.Calls) / static_cast<double>(state.iterations() + 1);
}
BENCHMARK(FrameOfNodes)->Unit(benchmark::kMicrosecond);

// The yardstick: one matrix product for each node.
void AsManyMatrices(benchmark::State& state) {
    std::vector<Matrix> matrices(Nodes, Matrix::CreateRotationZ(1));
    const Matrix other = Matrix::CreateTranslation(1, 2, 3);
    for (auto _ : state) {
        for (Matrix& matrix : matrices) matrix = matrix * other;
        benchmark::DoNotOptimize(matrices.data());
    }
}
BENCHMARK(AsManyMatrices)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Varnis::GUI::SceneGraph
