// A frame of a zone in which some units move, including the messages of the server about them.

#include <benchmark/benchmark.h>
#include <malloc.h>
#include <vector>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "benchmarks/zone/replica/Meadow.h"
#include "framework/spatial/space/SpaceDivision.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {
namespace {

// Must be a multiple of Moving: 2000 / 200 = 10 means that every tenth unit moves, with the
// indices 0, 10 and so on to 1990.
constexpr int AllUnits = 2000;
constexpr int Moving = 200;

void FrameOfAZone(benchmark::State& state) {
    // Taken before the zone exists, so the figure per unit includes a share of the zone itself.
    const std::size_t before = mallinfo2().uordblks;
    const auto zone = MakeRef<Meadow>(AllUnits);
    state.counters["bytes of a unit"] = static_cast<double>(mallinfo2().uordblks - before) / AllUnits;

    const auto moves = MakeRef<SyncPosEvent>();
    int frame = 0;
    const auto run = [&] {
        ++frame;
        // One event serves all frames, so it has to be emptied before it is filled again.
        moves->readed_units_pos->Clear();
        for (int i = 0; i < Moving; ++i) {
            const int unit = i * (AllUnits / Moving);
            UnitSyncPos record;
            // Ids start at 1 and indices at 0, as in Meadow.
            record.Begin(static_cast<std::uint32_t>(unit + 1));
            record.SetPosition(PlaceOf(unit, frame));
            record.SetUnitMainState(static_cast<std::uint8_t>(UnitActionStatus::Move));
            moves->readed_units_pos->Add(std::move(record));
        }
        zone->ProcessMessage(moves);
        zone->BeginUpdate(MeadowIntervalMS);
        zone->Update();
    };
    // Lets buffers grow and caches fill before allocations are counted.
    for (int i = 0; i < 10; ++i) run();
    const auto allocations = AllocationCount();
    for (auto _ : state) run();
    // The sum over all iterations, not an average for one frame.
    state.counters["allocations"] = static_cast<double>(AllocationCount() - allocations);
    // Makes sure that units do walk.
    if (zone->GetUnit(1)->X() == PlaceOf(0, 0).X) state.SkipWithError("nobody has moved");
}
BENCHMARK(FrameOfAZone)->Unit(benchmark::kMicrosecond);

// Hands itself to its entry on construction. The vector below is therefore made at its full size
// and never grows, which would move the points to other addresses.
struct Point {
    Point() : entry(*this) {}
    Vector3 position;
    Space::SpaceDivision<Point>::SpaceUserTag entry;
};

// For comparison: moves the same number of points in the same number of cells.
void FrameOfPoints(benchmark::State& state) {
    std::vector<Point> points(AllUnits);
    Space::SpaceDivision<Point> division(kSize, kSize, MeadowCell, MeadowCell);
    division.Init();
    int frame = 0;
    float sum = 0;
    for (auto _ : state) {
        ++frame;
        // The same stride as in FrameOfAZone, so the same indices move.
        for (int i = 0; i < AllUnits; i += AllUnits / Moving) {
            Point& point = points[static_cast<std::size_t>(i)];
            point.position = PlaceOf(i, frame);
            division.SwapSpace(point.entry, point.position.X, point.position.Y, true);
        }
        // Reads all 2,000 points, including those that stayed, and the sum keeps the compiler from
        // dropping the work.
        for (const Point& point : points) sum += point.position.X;
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(FrameOfPoints)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Varnis::Game3D::Slave::Layer
