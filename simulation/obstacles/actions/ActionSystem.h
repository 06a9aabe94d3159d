#pragma once

#include "simulation/rules/ObstacleHooks.h"

namespace Simulation {

// Runs the scripts that switch obstacles on and off.
class ActionSystem : public RoundSystem {};

}  // namespace Simulation
