#pragma once

#include "app/battle/runtime/ViewSettings.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// The sounds of a character. Its steps, jumps and landings are heard only when it is the watched one: those
// of a crowd would cover everything.
class RunnerSounds {
public:
    RunnerSounds(Engine::GameObject& object, std::shared_ptr<const RoleViewConfig> config)
        : object_(object), config_(std::move(config)) {}

    // Call it once a frame. `isOwn` is true for the watched character.
    void Update(const Simulation::Frame& frame, const Simulation::Role& role, bool isOwn);
    void Step(const Simulation::Frame& frame, const Simulation::Role& role);
    void Play(const SoundSet& sound);

private:
    // The sound of a step on the ground below the character.
    const std::string& StepOn(const Simulation::Frame& frame, const Simulation::Role& role) const;

    Engine::GameObject& object_;
    const std::shared_ptr<const RoleViewConfig> config_;
    bool isOwn_ = false;
    bool isInPipe_ = false;
    int airTicks_ = 0;  // ticks since the character has left the ground
    int lastTick_ = 0;
    bool isFalling_ = false;
};

}  // namespace Fight
