/*
 * Plays a minimal round on a flat floor at height 0, without obstacles of its own. Setting a
 * player's data creates the character, and the first one starts the round. From then on, each
 * update moves the characters by their inputs, until the time is up and the state returns to None,
 * which MatchDriver takes as the sign to go on.
 */
#include "simulation/headless/SampleRules.h"

#include "simulation/model/systems/Systems.h"

namespace Simulation {

using Lockstep::Fixed;
using Lockstep::FixedVector3;

void SampleSystem::OnPlayerDataSet(Lockstep::FrameBase& base, int player) {
    Frame& frame = static_cast<Frame&>(base);
    const Lockstep::EntityRef entity = frame.Create(frame.GetPlayerData(player)->PlayerPrototype);
    Role* const role = frame.TryGet<Role>(entity);
    // A player without a character, such as one who only looks on, does not start the round.
    if (!role) return;
    role->PlayerRef = player;
    frame.Get<Lockstep::Transform3D>(entity).Position.X = frame.Random().Next(Fixed(-4), Fixed(4));
    // Later players join the running round; its clock must not start again.
    if (frame.Global().State != EGameplayState::None) return;
    frame.Global().State = EGameplayState::InProgress;
    frame.Global().ProgressTime = 0;
    frame.Events.StateChange(frame.Global().State);
}

void SampleSystem::Update(Lockstep::FrameBase& base) {
    static constexpr Fixed Speed = 6, JumpSpeed = 9, Gravity = -20;
    Frame& frame = static_cast<Frame&>(base);
    _globals_& globals = frame.Global();
    if (globals.State == EGameplayState::None) return;
    const Fixed time = frame.DeltaTime();
    for (const auto [entity, role] : frame.Walk<Role>()) {
        const Input& input = frame.GetPlayerInput(role->PlayerRef);
        auto& transform = frame.Get<Lockstep::Transform3D>(entity);
        const FixedVector3 direction =
            Lockstep::FixedQuaternion::AngleAxis(input.CameraYaw, FixedVector3::Up) *
            FixedVector3(input.Direction.X, 0, input.Direction.Y);
        // Without a direction there is nothing to look at, so a character that stops keeps its
        // rotation.
        if (direction.SqrLength() > 0)
            transform.Rotation = Lockstep::FixedQuaternion::LookRotation(direction);
        // Jumping needs the floor. A speed of 9 against a gravity of 20 lasts about 0.9 seconds
        // and reaches about 2 metres.
        if (input.Jump.WasPressed() && transform.Position.Y <= 0) {
            role->finalVelocity.Y = JumpSpeed;
            frame.Events.PlayerJump(role->PlayerRef);
        }
        role->finalVelocity = {direction.X * Speed, role->finalVelocity.Y + Gravity * time,
                               direction.Z * Speed};
        transform.Position += role->finalVelocity * time;
        // Gravity also pulls on those who stand. Clearing the speed along with the height keeps it
        // from piling up tick by tick.
        if (transform.Position.Y < 0) transform.Position.Y = role->finalVelocity.Y = 0;
    }
    globals.ProgressTime += time;
    if (globals.ProgressTime < frame.RuntimeConfig().MaxTime) return;
    // Clears away whatever has a transform, so that no character stays behind for the next round.
    for (const auto [entity, transform] : frame.Walk<Lockstep::Transform3D>()) frame.Destroy(entity);
    globals.State = EGameplayState::None;
    frame.Events.StateChange(globals.State);
}

Lockstep::SystemList SampleDefinition::CreateSystems(const Lockstep::RuntimeConfigBase& config,
                                                     const Lockstep::SimulationConfig& simulation) const {
    auto systems = SystemSetup::CreateSystems(static_cast<const RuntimeConfig&>(config), simulation);
    systems.push_back(std::make_unique<SampleSystem>());
    return Lockstep::SystemList(std::move(systems));
}

}  // namespace Simulation
