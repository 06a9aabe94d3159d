#include "app/battle/view/CameraRig.h"

#include "app/battle/view/CourseFlight.h"

namespace Fight {

CameraRig MakeCameraRig(Engine::GameObject& parent) {
    Engine::Scenes& scenes = parent.Home();
    const auto root = scenes.Create("CameraRoot", parent);
    CameraRig rig;
    rig.Control = root->AddComponent<CameraController>();
    // Low enough to see the horizon, and with it where to go next.
    rig.Control->initCameraPos = {0, 3.7f, -6.2f};
    rig.Control->initCameraRot = {17, 0, 0};
    // A drag over half of the screen turns the camera by half a turn, and so does a hand's breadth of the
    // mouse.
    rig.Control->rotateSpeed = {2, 1.2f};
    rig.Control->fingerSpeed = {9, 5};
    rig.Control->Initialized();
    // Created after the controller, so that in each frame the flight moves the camera last.
    rig.Path = scenes.Create("CameraPath", parent)->AddComponent<CameraPath>();
    if (const auto camera = rig.Control->RoleCamera()) rig.Path->targetCamera = camera->Object();
    return rig;
}

void AddFlight(CameraPath& path, const Simulation::Frame& frame, float seconds) {
    path.playTime.resize(1, seconds);
    if (!path.Object().Transform().Children().empty()) return;
    Engine::Scenes& scenes = path.Object().Home();
    const auto flight = scenes.Create("Flight", path.Object());
    flight->AddComponent<Engine::CameraFlight>()->Points = FlightOver(frame, scenes);
}

}  // namespace Fight
