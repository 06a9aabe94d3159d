/*
 * Sets up the battle's systems and holds the short ones: starting the match, running player
 * commands and calling named listeners. CreateSystems fixes the layer tables first and then makes
 * the systems in one set order.
 */
#include "simulation/model/systems/Systems.h"

#include "platform/lockstep/commands/CommandBase.h"
#include "simulation/model/systems/ObjectLayer.h"

namespace Simulation {

void GameSystem::OnInit(Lockstep::FrameBase& frame) {
    auto& battle = static_cast<Frame&>(frame);
    battle.Global().Init(battle);
}

void CommandSystem::Update(Lockstep::FrameBase& frame) {
    // Commands take effect only in frames that are not predicted.
    if (frame.IsPredicted()) return;
    // The command is looked up by the player of each role; roles without one are skipped.
    for (const auto [entity, role] : frame.Walk<Role>())
        if (Lockstep::CommandBase* const command = frame.PlayerCommand(role->PlayerRef))
            command->Execute(frame, entity);
}

void NotifySystem::DoListen(Frame& frame, Lockstep::EntityRef entity, const std::string& name) const {
    // A name without a listener is no error and does nothing.
    const auto found = listeners_.find(name);
    if (found != listeners_.end()) found->second(frame, entity);
}

namespace {

template <class... TSystems>
std::vector<std::unique_ptr<Lockstep::SystemBase>> MakeSystems() {
    // The fold below runs from left to right, so the systems lie in the order of the template
    // arguments.
    std::vector<std::unique_ptr<Lockstep::SystemBase>> systems;
    (systems.push_back(std::make_unique<TSystems>()), ...);
    return systems;
}

}  // namespace

std::vector<std::unique_ptr<Lockstep::SystemBase>> SystemSetup::CreateSystems(
    const RuntimeConfig&, const Lockstep::SimulationConfig& simulationConfig) {
    ObjectLayer::SetLayers(simulationConfig);
    // This order is that of the returned list; moving a name moves its system.
    return MakeSystems<Lockstep::CullingSystem3D, Lockstep::DebugCommandSystem, Lockstep::PhysicsSystem3D,
                       Lockstep::EntityPrototypeSystem, Lockstep::PlayerConnectedSystem, GameSystem,
                       FightSystem, TeachSystem, GTaskSystem, FirstSystem, ItemSystem, RoleSystem,
                       CommandSystem, BotSystem, Lockstep::TreeDebuggerSystem, ActionSystem, NotifySystem,
                       LastSystem>();
}

}  // namespace Simulation
