#pragma once

#include "simulation/model/systems/Systems.h"

namespace Simulation {

// Runs the behaviour trees of all bots, and sends bots on from each waypoint.
class BotSystem : public RoundSystem,
                  public ISignalCharacterTriggerEnterCallback,
                  public ISignalCharacterTriggerExitCallback {
public:
    void Update(Lockstep::FrameBase& frame) override;
    void CharacterTriggerEnterCallback(Frame& frame, Lockstep::EntityRef character,
                                       Lockstep::Hit3D hit) override;
    void CharacterTriggerExitCallback(Frame& frame, Lockstep::EntityRef character,
                                      Lockstep::Hit3D hit) override;
};

}  // namespace Simulation
