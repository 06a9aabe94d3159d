#pragma once

#include "platform/lockstep/systems/BuiltInSignals.h"
#include "simulation/model/systems/Systems.h"

namespace Simulation {

// Runs the scripts that switch obstacles on and off. Its listeners are called after those of ItemSystem.
class ActionSystem : public RoundSystem,
                     public ISignalActionCallback_Refresh,
                     public ISignalCharacterTriggerEnterCallback,
                     public ISignalCharacterTriggerCallback,
                     public Lockstep::ISignalOnTriggerEnter3D,
                     public Lockstep::ISignalOnTrigger3D,
                     public Lockstep::ISignalOnCollisionEnter3D {
public:
    void OnInit(Lockstep::FrameBase& frame) override;
    void Update(Lockstep::FrameBase& frame) override;

    void ActionCallback_Refresh(Frame& frame, Lockstep::EntityRef entity) override;

    // A character's contact is reported twice: here, and below as that of a body. If the script has a
    // cooldown, only one of them counts.
    void CharacterTriggerEnterCallback(Frame& frame, Lockstep::EntityRef character,
                                       Lockstep::Hit3D hit) override;
    void CharacterTriggerCallback(Frame& frame, Lockstep::EntityRef character, Lockstep::Hit3D hit) override;
    void OnTriggerEnter3D(Lockstep::FrameBase& frame, Lockstep::Trigger3D trigger) override;
    void OnTrigger3D(Lockstep::FrameBase& frame, Lockstep::Trigger3D trigger) override;
    void OnCollisionEnter3D(Lockstep::FrameBase& frame, Lockstep::Collision3D collision) override;
};

}  // namespace Simulation
