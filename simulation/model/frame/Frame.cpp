#include "simulation/model/frame/Frame.h"

#include "simulation/model/frame/BattleDefinition.h"

namespace Simulation {

Frame::Frame(const Lockstep::FrameContext& context, const Lockstep::RuntimeConfigBase& config)
    : FrameBase(context, config),
      Signals(*this),
      Events(*this),
      Assets(*this),
      Obstacles(static_cast<const BattleDefinition&>(context.Definition).Obstacles()),
      global_(*static_cast<_globals_*>(AllocateRecord(sizeof(_globals_)))) {
    InitStatic();
    Initialize({global_.Map, global_.ConnectedPlayers.bits[0], global_.DeltaTime, global_.Random,
                global_.Metadata, global_.Systems.bits});
}

void Frame::InitStatic() {
    Lockstep::ComponentRegistry::Setup(&RegisterComponents);
}

Input& Frame::GetPlayerInput(int player) {
    if (static_cast<std::uint32_t>(player) >= Input::MAX_COUNT) throw std::out_of_range("player");
    return global_.input[player];
}

void Frame::SetPlayerInput(int player, const Input& input) {
    Input& slot = GetPlayerInput(player);
    slot.Jump.Update(Number(), input.Jump.IsDown());
    slot.Rush.Update(Number(), input.Rush.IsDown());
    slot.CameraYaw = input.CameraYaw;
    slot.Direction = input.Direction;
    slot.Skill.Update(Number(), input.Skill.IsDown());
}

void Frame::ReadPlayerInput(int player, Lockstep::FrameSerializer& input) {
    SetPlayerInput(player, Input::Read(input));
}

}  // namespace Simulation
