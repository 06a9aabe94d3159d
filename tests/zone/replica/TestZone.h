/*
 * Puts a replica of a zone on a small artificial ground, so that tests can play the server and the
 * clock themselves. SetUp enters the scene; after that, tests add units through events, advance
 * time with Frame and find the actions of the zone in `sent`. The ground comes from a factory that
 * is installed globally, so it is set before each zone is made and replaced when the fixture ends.
 * Templates are loaded once and shared by all zones.
 */
#pragma once

#include <functional>
#include <gtest/gtest.h>
#include <string>
#include <string_view>
#include <vector>

#include "framework/voxel/paths/VoxelAstar.h"
#include "framework/voxel/terrain/VoxelWorld.h"
#include "tests/framework/voxel/Maze.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/records/NewProperties.h"
#include "zone/data/root/EditorTemplates.h"
#include "zone/messages/UnitEvents.schema.h"
#include "zone/messages/ZoneNotifies.schema.h"
#include "zone/replica/LayerZone.h"
#include "zone/replica/ZoneSlaveFactory.h"
#include "zone/replica/player/LayerPlayer.h"
#include "zone/replica/terrain/VoxelClientTerrain3D.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

// The first scene of data/GameEditor as a client knows it, without anybody in it. Its ground is a plane of 48
// by 48 cells with the height 0.5, unless a test asks for other rows (see Maze.h).
class TestZone : public testing::Test, public ILayerZoneListener {
protected:
    // Added to the rows of the maze by GroundFactory. Units that should stand on the ground need
    // this as their z.
    static constexpr float GroundZ = 0.5f;
    // One row of the plane.
    static constexpr char Plane[] = "................................................";

    // The plane is built once per process, since it is the same for each test. Fixtures that
    // override this must call it first, because there is no zone before.
    void SetUp() override {
        static const auto& plane = *new auto(MakeRef<GroundFactory>(Voxel::Data::Rows(48, Plane)));
        Enter(plane, 4);
    }
    // Tests may have dropped the zone themselves, so it can be null here. The global factory is
    // replaced so that later tests do not get this ground.
    ~TestZone() override {
        if (zone != nullptr) zone->Dispose();
        ZoneSlaveFactory::SetFactory(MakeRef<ZoneSlaveFactory>());
    }

    // Begins again on another ground. With a `spaceDivW` of 1 or less, the zone has no space division, and no
    // areas.
    void Enter(const Voxel::Data::Rows& rows, float spaceDivW = 4) {
        // Builds a new ground on each call, unlike the shared plane of SetUp.
        Enter(MakeRef<GroundFactory>(rows), spaceDivW);
    }

    // A unit with full health and all abilities of its template.
    Ref<SyncUnitInfo> MakeUnit(std::uint32_t id, std::int32_t templateID, const Vector3& pos) const {
        // Needs a zone that has entered, as the template and the gravity come from it. An id
        // without a template is not handled here.
        const Ref<UnitInfo> info = zone->Templates().GetUnit(templateID);
        // Null for units that cannot move; their speed becomes 0 below.
        const auto motion = info->Abilities->GetComponentAs<UnitMotionAbility>(true);
        auto unit = MakeRef<SyncUnitInfo>();
        unit->ObjectID = id;
        unit->TemplateID = templateID;
        unit->pos = pos;
        // Players and all other units are on different sides.
        unit->Force = info->UType == UnitType::TYPE_PLAYER ? 1 : 2;
        unit->status = static_cast<std::uint8_t>(UnitActionStatus::Idle);
        unit->SetIsTouchObj(true);
        unit->SetIsTouchMap(true);
        unit->fields = MakeRef<UnitFieldChangedEvent>();
        UnitFieldChangedEvent& fields = *unit->fields;
        // The mask tells which of the fields count. The shape of the zone is left out, as it is
        // not filled here.
        fields.mask = UnitFieldChangedEvent::MASK_ALL & ~UnitFieldChangedEvent::MASK_ZONE_SHAPE;
        fields.currentHP = fields.maxHP = info->HealthPoint;
        fields.currentMP = fields.maxMP = info->ManaPoint;
        fields.currentSP = fields.maxSP = info->StaminaPoint;
        fields.currentSpeed = motion ? motion->MoveSpeedSEC : 0;
        fields.currentFCR = fields.currentFAR = fields.currentFMR = 1;
        fields.currentGravity = zone->Gravity();
        fields.pickRange = info->PickRange;
        fields.inventorySize = 8;
        fields.displayName = info->Name;
        return unit;
    }

    // The event takes effect at once, without a frame, so the unit can be looked up right away. If
    // the id belongs to the own player, the result is that player and not a new unit.
    Ref<LayerUnit> AddUnit(std::uint32_t id, std::int32_t templateID, const Vector3& pos) {
        const auto add = MakeRef<AddUnitEvent>();
        add->Sync = MakeUnit(id, templateID, pos);
        zone->PreQueueEvent(add);
        return zone->GetUnit(id);
    }

    // The own player always has template 1. Like AddUnit, this works without a frame.
    Ref<LayerPlayer> AddPlayer(std::uint32_t id, const Vector3& pos,
                               SyncMode mode = SyncMode::MoveByClient_PreSkillByClient) {
        const auto lock = MakeRef<LockActorEvent>();
        lock->UnitData = MakeUnit(id, 1, pos);
        lock->GameServerProp = zone->Templates().GetUnit(1)->Properties;
        lock->ClientSyncMode = mode;
        zone->PreQueueEvent(lock);
        return zone->Actor();
    }

    // One step of the game: BeginUpdate gets the time that has passed, and Update does the rest.
    // Messages given to ProcessMessage wait for such a step.
    void Frame(std::int32_t intervalMS) {
        zone->BeginUpdate(intervalMS);
        zone->Update();
    }

    // The last action of a class that was sent, or null.
    template <class Action>
    Ref<Action> LastSent() const {
        // Searches from the end, so that the newest action wins.
        for (auto action = sent.rbegin(); action != sent.rend(); ++action)
            if (auto found = action->template As<Action>()) return found;
        return nullptr;
    }

    Ref<LayerZone> zone;
    // Grows during the whole test, and entering again does not empty it. Tests that count actions
    // clear it first.
    std::vector<Ref<BattleAction>> sent;
    // What a new zone hears before it knows its scene.
    std::function<void()> beforeScene;

private:
    // Differs from a real zone only in the areas. They need the cells of the space division, and
    // entering fails if there are none.
    class SomeZone : public LayerZone {
    public:
        using LayerZone::LayerZone;

    protected:
        Ref<SceneData> LoadSceneData(const ClientEnterScene& msg) override {
            auto scene = LayerZone::LoadSceneData(msg);
            // Written with a negation so that NaN also counts as no division.
            if (!(msg.spaceDivW > 1)) scene->Areas->Clear();
            return scene;
        }
    };

    // Builds the world once in its constructor and gives the same one to each zone it makes.
    class GroundFactory : public ZoneSlaveFactory {
    public:
        explicit GroundFactory(const Voxel::Data::Rows& rows) {
            const auto source = Voxel::Data::MakeSource(rows);
            for (const auto& column : *source->Grids) {
                for (auto& layer : *column) {
                    // Both faces of a layer move by the same amount, so its thickness stays as it
                    // was.
                    layer.Upward += GroundZ;
                    layer.Downward += GroundZ;
                }
            }
            const auto config = MakeRef<Voxel::Data::VoxelBuildConfig>();
            config->FlipY = false;
            const auto terrain = MakeRef<Voxel::Data::VoxelTerrain3D>(*source, config);
            // The path finder works on the same terrain object as the world.
            world_ = MakeRef<Voxel::Data::VoxelWorld>("worlds/test.voxw", terrain,
                                                      MakeRef<Voxel::Data::PathFinder::VoxelAstar>(terrain));
        }

        Ref<LayerZone> CreateClientZoneLayer(const Ref<EditorTemplates>& templates,
                                             ILayerZoneListener* listener) override {
            return MakeRef<SomeZone>(templates, listener);
        }
        Ref<ILayerZoneTerrain> CreateClientTerrain(const Ref<ClientEnterScene>& /*enter*/,
                                                   LayerZone& zone) override {
            return MakeRef<VoxelClientTerrain3D>(zone, world_);
        }

    private:
        Ref<Voxel::Data::VoxelWorld> world_;
    };

    // The order matters: the old zone goes first, the factory is set before the new zone asks it
    // for anything, and the hook runs before the scene is known.
    void Enter(const Ref<GroundFactory>& ground, float spaceDivW) {
        if (zone != nullptr) zone->Dispose();
        ZoneSlaveFactory::SetFactory(ground);
        // Loading is slow, so it is done once and the root is never freed. Changes that a test
        // makes to a template stay for later tests.
        static const auto& root = *new Ref<EditorTemplates>([] {
            auto read =
                Orbel::Data::ZoneDataFactory::Factory().CreateEditorTemplates("data/GameEditor/data", true);
            read->LoadAllTemplates();
            return read;
        }());
        zone = ZoneSlaveFactory::Factory().CreateClientZoneLayer(root, this);
        const auto enter = MakeRef<ClientEnterScene>();
        enter->sceneID = 1;
        enter->spaceDivW = spaceDivW;
        enter->gravity = 9.8f;
        enter->stepHeight = 1;
        // The last chance to add listeners that should hear how the scene is entered.
        if (beforeScene) beforeScene();
        zone->PreQueueEvent(enter);
    }

    // Called by the zone through the listener interface. Nothing is sent, so answers only come if
    // a test makes them.
    void SendAction(const Ref<BattleAction>& action) override { sent.push_back(action); }
};

}  // namespace Varnis::Game3D::Slave::Layer
