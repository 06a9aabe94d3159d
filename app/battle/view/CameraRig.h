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

// Gives `path` a flight from the finish back to behind those who wait at the start, along the way that bots
// take. Where there is no finish, it goes around the course. One that is there already stays.
void AddFlight(CameraPath& path, const Simulation::Frame& frame, float seconds);

}  // namespace Fight
