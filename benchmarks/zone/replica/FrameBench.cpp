// A frame of a zone in which some of the units move, with what the server says of them.

#include <benchmark/benchmark.h>
#include <malloc.h>
#include <vector>

#include "benchmarks/framework/geometry/AllocationCount.h"
#include "benchmarks/framework/voxel/Landscape.h"
#include "framework/spatial/space/SpaceDivision.h"
#include "framework/voxel/terrain/VoxelWorldManager.h"
#include "zone/data/UnitTemplates.schema.h"
#include "zone/messages/ObjectRecords.schema.h"
#include "zone/messages/ZoneNotifies.schema.h"
#include "zone/replica/LayerZone.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {
namespace {

constexpr int Units = 2000;
constexpr int Moving = 200;
constexpr int IntervalMS = 33;
constexpr float Cell = 18;
constexpr float World = kSize;

Vector3 PlaceOf(int unit, int frame) {
    // Back and forth along a line, at 3 for each second.
    const int step = frame % 400 < 200 ? frame % 400 : 400 - frame % 400;
    return {2 + static_cast<float>(unit % 50) * 4 + static_cast<float>(step) * 0.1f,
            2 + static_cast<float>(unit / 50) * 4, 0};
}

class Meadow : public LayerZone {
public:
    Meadow() : LayerZone(EditorTemplates::Create("nowhere", true), nullptr) {
        const auto unit = MakeRef<UnitInfo>();
        unit->ID = 1;
        const auto motion = MakeRef<UnitMotionAbility>();
        motion->MoveSpeedSEC = 4;
        unit->Abilities->Add(motion);
        Templates().AddTemplateData(unit);
        const auto enter = MakeRef<ClientEnterScene>();
        enter->spaceDivW = Cell;
        enter->gravity = 9.8f;
        ProcessMessage(enter);
        for (int i = 0; i < Units; ++i) {
            const auto add = MakeRef<AddUnitEvent>();
            add->Sync = MakeRef<SyncUnitInfo>();
            add->Sync->ObjectID = static_cast<std::uint32_t>(i + 1);
            add->Sync->TemplateID = 1;
            add->Sync->pos = PlaceOf(i, 0);
            add->Sync->fields->mask = UnitFieldChangedEvent::MASK_HP | UnitFieldChangedEvent::MASK_FMR;
            add->Sync->fields->currentHP = 1;
            add->Sync->fields->currentFMR = 1;
            ProcessMessage(add);
        }
        BeginUpdate(IntervalMS);
        Update();
    }

protected:
    Ref<SceneData> LoadSceneData(const ClientEnterScene& /*msg*/) override {
        static const bool isCached = [] {
            const auto flat = Voxel::Data::MakeLandscape([](int, int) { return 0.0f; },
                                                         [](int, int) { return 0xFF00FF00; });
            Voxel::Data::VoxelWorldManager::Instance().CacheAll(
                {{"flat", MakeRef<Voxel::Data::VoxelWorld>("flat", flat, nullptr)}});
            return true;
        }();
        static_cast<void>(isCached);
        const auto scene = MakeRef<SceneData>();
        scene->VoxelFileName = "flat";
        return scene;
    }
};

void FrameOfAZone(benchmark::State& state) {
    const std::size_t before = mallinfo2().uordblks;
    const auto zone = MakeRef<Meadow>();
    state.counters["bytes of a unit"] = static_cast<double>(mallinfo2().uordblks - before) / Units;

    const auto moves = MakeRef<SyncPosEvent>();
    int frame = 0;
    const auto run = [&] {
        ++frame;
        moves->readed_units_pos->Clear();
        for (int i = 0; i < Moving; ++i) {
            const int unit = i * (Units / Moving);
            UnitSyncPos record;
            record.Begin(static_cast<std::uint32_t>(unit + 1));
            record.SetPosition(PlaceOf(unit, frame));
            record.SetUnitMainState(static_cast<std::uint8_t>(UnitActionStatus::Move));
            moves->readed_units_pos->Add(std::move(record));
        }
        zone->ProcessMessage(moves);
        zone->BeginUpdate(IntervalMS);
        zone->Update();
    };
    for (int i = 0; i < 10; ++i) run();
    const auto allocations = AllocationCount();
    for (auto _ : state) run();
    state.counters["allocations"] = static_cast<double>(AllocationCount() - allocations);
    // They do walk.
    if (zone->GetUnit(1)->X() == PlaceOf(0, 0).X) state.SkipWithError("nobody has moved");
}
BENCHMARK(FrameOfAZone)->Unit(benchmark::kMicrosecond);

struct Point {
    Point() : entry(*this) {}
    Vector3 position;
    Space::SpaceDivision<Point>::SpaceUserTag entry;
};

// Beside it: as many points in as many cells.
void FrameOfPoints(benchmark::State& state) {
    std::vector<Point> points(Units);
    Space::SpaceDivision<Point> division(World, World, Cell, Cell);
    division.Init();
    int frame = 0;
    float sum = 0;
    for (auto _ : state) {
        ++frame;
        for (int i = 0; i < Units; i += Units / Moving) {
            Point& point = points[static_cast<std::size_t>(i)];
            point.position = PlaceOf(i, frame);
            division.SwapSpace(point.entry, point.position.X, point.position.Y, true);
        }
        for (const Point& point : points) sum += point.position.X;
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(FrameOfPoints)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Varnis::Game3D::Slave::Layer
