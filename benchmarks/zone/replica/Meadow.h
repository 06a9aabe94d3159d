/*
 * Provides a zone full of units that needs neither a server nor map files. The constructor
 * registers a single unit template, enters a scene and adds the units, feeding the zone with the
 * messages that a server would send. The scene is a flat landscape made in memory. Benchmarks take
 * later positions from the same function that placed the units, so movement goes on from where
 * they stand.
 */
#pragma once

#include "benchmarks/framework/voxel/Landscape.h"
#include "framework/voxel/terrain/VoxelWorldManager.h"
#include "zone/data/UnitTemplates.schema.h"
#include "zone/messages/ObjectRecords.schema.h"
#include "zone/messages/ZoneNotifies.schema.h"
#include "zone/replica/LayerZone.h"

namespace Varnis::Game3D::Slave::Layer {

constexpr float MeadowCell = 18;
constexpr int MeadowIntervalMS = 33;

// The place of a unit in a frame. The unit walks back and forth at a speed of 3 per second.
inline Vector3 PlaceOf(int unit, int frame) {
    // Counts up to 200 and back down: frame 150 gives step 150, and so does frame 250, as 400 -
    // 250. At 0.1 a step, a unit gets 20 away at most.
    const int step = frame % 400 < 200 ? frame % 400 : 400 - frame % 400;
    // Rows of 50 units, 4 apart: unit 51 starts in the second column of the second row, at (6, 6).
    return {2 + static_cast<float>(unit % 50) * 4 + static_cast<float>(step) * 0.1f,
            2 + static_cast<float>(unit / 50) * 4, 0};
}

// A large plane with units, whose ids are 1 and on.
class Meadow : public LayerZone {
public:
    explicit Meadow(int units) : LayerZone(EditorTemplates::Create("nowhere", true), nullptr) {
        const auto unit = MakeRef<UnitInfo>();
        unit->ID = 1;
        const auto motion = MakeRef<UnitMotionAbility>();
        motion->MoveSpeedSEC = 4;
        unit->Abilities->Add(motion);
        Templates().AddTemplateData(unit);
        const auto enter = MakeRef<ClientEnterScene>();
        enter->spaceDivW = MeadowCell;
        enter->gravity = 9.8f;
        // Sent from the body of this constructor, when the base is complete, so virtual calls
        // reach the LoadSceneData below.
        ProcessMessage(enter);
        for (int i = 0; i < units; ++i) {
            const auto add = MakeRef<AddUnitEvent>();
            add->Sync = MakeRef<SyncUnitInfo>();
            add->Sync->ObjectID = static_cast<std::uint32_t>(i + 1);
            add->Sync->TemplateID = 1;
            add->Sync->pos = PlaceOf(i, 0);
            // The mask names the two fields that are filled in next.
            add->Sync->fields->mask = UnitFieldChangedEvent::MASK_HP | UnitFieldChangedEvent::MASK_FMR;
            add->Sync->fields->currentHP = 1;
            add->Sync->fields->currentFMR = 1;
            ProcessMessage(add);
        }
        BeginUpdate(MeadowIntervalMS);
        Update();
    }

protected:
    Ref<SceneData> LoadSceneData(const ClientEnterScene& /*msg*/) override {
        // The cache belongs to a singleton, so one landscape serves all zones of the program. Its
        // name must match VoxelFileName below.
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

}  // namespace Varnis::Game3D::Slave::Layer
