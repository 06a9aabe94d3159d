#include "simulation/model/systems/Systems.h"

#include "platform/lockstep/commands/CommandBase.h"

namespace Simulation {

void GameSystem::OnInit(Lockstep::FrameBase& frame) {
    auto& battle = static_cast<Frame&>(frame);
    battle.Global().Init(battle);
}

void CommandSystem::Update(Lockstep::FrameBase& frame) {
    if (frame.IsPredicted()) return;
    for (const auto [entity, role] : frame.Walk<Role>())
        if (Lockstep::CommandBase* const command = frame.PlayerCommand(role->PlayerRef))
            command->Execute(frame, entity);
}

void NotifySystem::DoListen(Frame& frame, Lockstep::EntityRef entity, const std::string& name) const {
    const auto found = listeners_.find(name);
    if (found != listeners_.end()) found->second(frame, entity);
}

}  // namespace Simulation
