#pragma once

#include <vector>

#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/CameraFlight.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// A camera flight that shows the whole course of a frame: from the start along the checkpoints to the finish,
// or around the field when there is no finish. It stays above the meshes in `scenes`. Empty for a course
// without a start.
std::vector<Engine::CameraFlight::Point> FlightOver(const Simulation::Frame& frame, Engine::Scenes& scenes);

}  // namespace Fight
