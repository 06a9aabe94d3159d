/*
 * Finds a camera, keeps it until it no longer exists, and turns the object against its viewing
 * direction.
 */
#include "framework/engine/resource/components/LookAtCamera.h"

#include <algorithm>

#include "platform/engine/scene/Fields.h"
#include "platform/engine/scene/Scenes.h"

namespace Code::System {

using Engine::Camera;

Engine::Handle<Camera> LookAtCamera::CameraTransform() {
    if (camera_) return camera_;
    Camera* battle = nullptr;
    Camera* main = nullptr;
    for (Engine::Component* const component : Object().Home().FindComponents<Camera>()) {
        auto& camera = static_cast<Camera&>(*component);
        if (!main && camera.IsMain) main = &camera;
        if (!battle && camera.Object().Name() == "BattleCamera") battle = &camera;
    }
    // A BattleCamera counts only when there is a main camera too.
    if (main) camera_ = battle ? *battle : *main;
    return camera_;
}

void LookAtCamera::Turn() {
    const Engine::Handle<Camera> camera = CameraTransform();
    if (!camera) return;
    const Engine::Transform& place = camera->Object().Transform();
    // Only the camera's rotation matters, not its position: if it looks along (0, 0, 1), the
    // object faces (0, 0, -1).
    LookAt = Engine::Space::LookRotation(-place.Forward(), place.Up());
    Object().Transform().SetRotation(LookAt);
}

void LookAtCamera::Describe(Engine::Fields& fields) {
    fields("Enable", Enable);
}

}  // namespace Code::System
