#pragma once

#include <vector>

#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/CameraFlight.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// A way for a camera that shows the whole course of a frame: from the start by all checkpoints to the finish,
// or around the field where there is none. It keeps above what stands there in `scenes`, since that would
// fill the picture. Empty for a course without a start.
std::vector<Engine::CameraFlight::Point> FlightOver(const Simulation::Frame& frame, Engine::Scenes& scenes);

}  // namespace Fight
