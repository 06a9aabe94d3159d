#include "simulation/obstacles/RulesDefinition.h"

#include "platform/lockstep/systems/BuiltInSystems.h"
#include "simulation/model/systems/ObjectLayer.h"
#include "simulation/model/systems/Systems.h"
#include "simulation/obstacles/AllRules.h"
#include "simulation/obstacles/ItemSystem.h"
#include "simulation/obstacles/ObstacleKinds.h"
#include "simulation/obstacles/actions/ActionSystem.h"
#include "simulation/rules/bots/BotSystem.h"
#include "simulation/rules/characters/RoleSystem.h"
#include "simulation/rules/match/MatchSystems.h"
#include "simulation/rules/match/TeachCommand.h"

namespace Simulation {
namespace {

// Systems are made without arguments, or by a function.
template <class TSystem>
std::unique_ptr<Lockstep::SystemBase> Make() {
    return std::make_unique<TSystem>();
}
template <>
std::unique_ptr<Lockstep::SystemBase> Make<RoleSystem>() {
    return std::make_unique<RoleSystem>(ObstacleRoutes());
}

template <class... TSystems>
Lockstep::SystemList MakeSystems() {
    std::vector<std::unique_ptr<Lockstep::SystemBase>> systems;
    (systems.push_back(Make<TSystems>()), ...);
    return Lockstep::SystemList(std::move(systems));
}

}  // namespace

Lockstep::SystemList RulesDefinition::CreateSystems(const Lockstep::RuntimeConfigBase&,
                                                    const Lockstep::SimulationConfig& simulation) const {
    ObjectLayer::SetLayers(simulation);
    return MakeSystems<Lockstep::CullingSystem3D, Lockstep::DebugCommandSystem, Lockstep::PhysicsSystem3D,
                       Lockstep::EntityPrototypeSystem, Lockstep::PlayerConnectedSystem, GameSystem,
                       FightSystem, TeachSystem, GTaskSystem, FirstSystem, ItemSystem, RoleSystem,
                       CommandSystem, BotSystem, Lockstep::TreeDebuggerSystem, ActionSystem, NotifySystem,
                       LastSystem>();
}

const ObstacleHooks& RulesDefinition::Obstacles() const {
    static const ObstacleHooks hooks = [] {
        ObstacleHooks all;
        ObstacleKinds::Visit([&]<class TKind>(TKind) {
            if constexpr (TKind::Does(ObstacleDuty::Ground))
                ItemRules::AddGround(all.Ground, std::type_identity<typename TKind::Component>());
        });
        all.GenerateIceBall = [](Frame& frame, IceBallEnum kind) {
            if (auto* const control = frame.TryGetSingleton<ItemIceBallControl>())
                ItemRules::GenerateIceBall(frame, *control, kind == IceBallEnum::Gold);
        };
        all.AddForce = &ItemRules::AddForce;
        return all;
    }();
    return hooks;
}

void RulesDefinition::AddCommands(Lockstep::CommandFactory& commands) const {
    BattleDefinition::AddCommands(commands);
    commands.Add<CommandTeach_NextStep>();
}

}  // namespace Simulation
