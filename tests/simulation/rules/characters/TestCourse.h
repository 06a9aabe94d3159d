#pragma once

#include "platform/lockstep/physics/Physics3D.h"
#include "platform/lockstep/systems/BuiltInSystems.h"
#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/ViewEvents.schema.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/model/systems/ObjectLayer.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/obstacles/ItemSystem.h"
#include "simulation/obstacles/RulesDefinition.h"
#include "simulation/rules/characters/CharacterParts.h"
#include "simulation/rules/characters/RoleSystem.h"

namespace Simulation::Testing {

using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::FixedVector3;

inline FixedVector3 At(float x, float y, float z) {
    return {Fixed::FromFloat(x), Fixed::FromFloat(y), Fixed::FromFloat(z)};
}

// Characters on data/battle/Map/Course, without a match around them.
class TestCourse {
public:
    explicit TestCourse(int ticksPerSecond = 30) : TestCourse("Course/Course", ticksPerSecond) {
        ObjectLayer::SetLayers(Simulation);
        Systems = MakeSystems();
        Begin();
        Made->CreateMapEntities();
        Made->Global().gameTime = 100;
    }
    ~TestCourse() { TakeEvents(); }
    Frame& operator*() const { return *Made; }
    Frame* operator->() const { return Made.get(); }

    EntityRef Add(const FixedVector3& position, int player = -1) {
        const EntityRef entity = Made->Create(Lockstep::AssetRef<Lockstep::EntityPrototype>{
            Assets.Find("battle/Character/PlayerCharacter|EntityPrototype")->Guid});
        Role& role = RoleOf(entity);
        role.PlayerType = player < 0 ? EPlayerType::AI : EPlayerType::Player;
        role.PlayerRef = player;
        RoleRules::Teleport(*Made, role, entity, 0, position, Lockstep::FixedQuaternion::Identity);
        RoleRules::StartRace(role);
        RoleRules::Spawn(*Made, role);
        return entity;
    }
    // An area of 4 by 4 by 4 metres that does what the component says.
    template <class TComponent>
    EntityRef AddArea(const FixedVector3& position, const TComponent& component) {
        const EntityRef entity = Made->Create();
        Made->Add<Lockstep::Transform3D>(entity, {position});
        Lockstep::Collider3D collider{};
        collider.Shape.Kind = Lockstep::ShapeKind3D::Box;
        collider.Shape.HalfExtents = {2, 2, 2};
        collider.IsTrigger = true;
        Made->Add(entity, collider);
        Made->Add(entity, component);
        return entity;
    }
    // Sets the input of the player from now on.
    void Steer(int player, float x, float z, bool jump = false, bool rush = false, bool skill = false) {
        Input input;
        input.Direction = {Fixed::FromFloat(x), Fixed::FromFloat(z)};
        input.Jump = jump;
        input.Rush = rush;
        input.Skill = skill;
        Inputs[player] = input;
    }
    // Buttons are released after a tick.
    void Tick() {
        TakeEvents();
        Made->BeginTick();
        for (auto& [player, input] : Inputs) {
            Made->SetPlayerInput(player, input);
            input.Jump = input.Rush = input.Skill = false;
        }
        Made->Update();
    }
    void Run(double seconds) {
        for (int i = 0; i < seconds * Ticks; ++i) Tick();
    }
    Role& RoleOf(EntityRef entity) const { return Made->Get<Role>(entity); }
    Lockstep::Transform3D& TransformOf(EntityRef entity) const {
        return Made->Get<Lockstep::Transform3D>(entity);
    }
    FixedVector3& PositionOf(EntityRef entity) const { return TransformOf(entity).Position; }
    float X(EntityRef entity) const { return PositionOf(entity).X.ToFloat(); }
    float Y(EntityRef entity) const { return PositionOf(entity).Y.ToFloat(); }
    float Z(EntityRef entity) const { return PositionOf(entity).Z.ToFloat(); }
    bool Is(EntityRef entity, RoleRules::RoleFlag flag) const { return RoleRules::Is(RoleOf(entity), flag); }
    // Runs, and counts the events of this class.
    template <class TEvent>
    int RunAndCount(double seconds) {
        int count = 0;
        for (int i = 0; i < seconds * Ticks; ++i) {
            Tick();
            count += Raised<TEvent>();
        }
        return count;
    }
    // How many events of this class the last tick has raised.
    template <class TEvent>
    int Raised() const {
        return static_cast<int>(
            std::ranges::count(Raising(), TEvent::ID, [](const auto* event) { return event->Id; }));
    }

    const int Ticks;
    std::map<int, Input> Inputs;
    // Called in place of obstacles: after the physics, and before the characters.
    std::function<void()> Obstacles;
    std::vector<std::string> Lines;

protected:
    // For other maps and rules: fills Systems, then calls Begin.
    TestCourse(const std::string& map, int ticksPerSecond) : Ticks(ticksPerSecond) {
        const auto idOf = [&](const std::string& path) {
            const Lockstep::AssetBase* const asset = Assets.Find("battle/Map/" + path);
            return asset ? asset->Guid : Lockstep::AssetGuid();
        };
        Config.Map.Id = idOf(map);
        Config.MapSetting.Id = idOf(map + "_setting");
    }
    void Begin() {
        Made = std::make_unique<Frame>(
            Lockstep::FrameContext{Game, Systems, Assets, Simulation, nullptr, Ticks, Log, Events, nullptr},
            Config);
    }

    Lockstep::LogSink Log = [this](Lockstep::LogLevel level, std::string_view line) {
        if (level != Lockstep::LogLevel::Debug) Lines.emplace_back(line);
    };
    RuntimeConfig Config;
    RulesDefinition Game{"."};
    Lockstep::AssetDatabase Assets = LoadBattleData("data/battle");
    const Lockstep::SimulationConfig& Simulation =
        dynamic_cast<const Lockstep::SimulationConfig&>(*Assets.Find(Lockstep::SimulationConfig::Default));
    Lockstep::SystemList Systems;
    Lockstep::EventPool Events;
    std::unique_ptr<Frame> Made;

    void TakeEvents() {
        for (Lockstep::EventBase* const event : Raising()) Events.Return(event);
        Raising().clear();
    }

private:
    std::vector<Lockstep::EventBase*>& Raising() const {
        return static_cast<Lockstep::FrameBase&>(*Made).Events();
    }
    struct ObstacleSystem : Lockstep::SystemBase {
        explicit ObstacleSystem(TestCourse& course) : Course(course) {}
        void Update(Lockstep::FrameBase&) override {
            if (Course.Obstacles) Course.Obstacles();
        }
        TestCourse& Course;
    };
    Lockstep::SystemList MakeSystems() {
        std::vector<std::unique_ptr<Lockstep::SystemBase>> systems;
        systems.push_back(std::make_unique<Lockstep::PhysicsSystem3D>());
        systems.push_back(std::make_unique<FirstSystem>());
        systems.push_back(std::make_unique<ItemSystem>());
        systems.push_back(std::make_unique<ObstacleSystem>(*this));
        systems.push_back(std::make_unique<RoleSystem>(ObstacleRoutes()));
        return Lockstep::SystemList(std::move(systems));
    }
};

}  // namespace Simulation::Testing
