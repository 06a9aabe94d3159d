#pragma once

#include "app/battle/view/CameraController.h"
#include "app/battle/view/CameraPath.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// The controller of a course's camera, and its flights.
struct CameraRig {
    Engine::Handle<CameraController> Control;
    Engine::Handle<CameraPath> Path;
};

// Creates both below `parent`. They move the camera of FightBase::Inst().
CameraRig MakeCameraRig(Engine::GameObject& parent);

// Gives `path` a flight over the whole course that takes `seconds` (CourseFlight.h). A flight that is there
// already stays.
void AddFlight(CameraPath& path, const Simulation::Frame& frame, float seconds);

}  // namespace Fight
