#pragma once

#include "base/events/Event.h"
#include "platform/lockstep/run/Callbacks.h"
#include "simulation/headless/CoursePlayer.h"

namespace Race {

// Plays for the player until he touches a key.
class Autopilot final : public Varnis::ListenerOwner {
public:
    Autopilot();

private:
    void PollInput(Lockstep::InputPoll& poll);

    Simulation::CoursePlayer player_;
    bool isTouched_ = false;
    const Varnis::Subscription keys_;
};

}  // namespace Race
