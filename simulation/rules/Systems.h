#pragma once

#include "simulation/rules/ObstacleHooks.h"

namespace Simulation {

// Begins the movement of each character, before obstacles and the character itself add to it.
class FirstSystem : public Lockstep::SystemBase {
public:
    void Update(Lockstep::FrameBase& frame) override;
};

// Advances the clock of the match, which obstacles and characters go by.
class ItemSystem : public RoundSystem {
public:
    void Update(Lockstep::FrameBase& frame) override;
};

// The place of action scripts in the list.
class ActionSystem : public RoundSystem {};

// For obstacles that follow what has moved in this tick.
class LastSystem : public Lockstep::SystemBase {
public:
    void Update(Lockstep::FrameBase& frame) override;
};

}  // namespace Simulation
