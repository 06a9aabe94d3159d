#pragma once

#include "app/battle/view/CameraController.h"
#include "app/battle/view/CameraPath.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// What a course needs for its camera.
struct CameraRig {
    Engine::Handle<CameraController> Control;
    Engine::Handle<CameraPath> Path;
};

// Below `parent`, with the camera of the present FightBase.
CameraRig MakeCameraRig(Engine::GameObject& parent);

// Gives `path` a flight over the whole course (CourseFlight.h). One that is there already stays.
void AddFlight(CameraPath& path, const Simulation::Frame& frame, float seconds);

}  // namespace Fight
