#pragma once

#include "platform/engine/view/Camera.h"

namespace Code::System {

// Turns its object to face the camera named "BattleCamera", or the main camera when there is none of this
// name.
class LookAtCamera final : public Engine::Component {
public:
    using Component::Component;

    bool Enable = true;
    // The rotation that the object got last.
    Engine::Quaternion LookAt = Engine::Quaternion::Identity;

    // The camera that the object faces; null when there is no main camera.
    Engine::Handle<Engine::Camera> CameraTransform();

    void Describe(Engine::Fields& fields) override;

private:
    void OnEnabled() override { Turn(); }
    // Runs after the camera has moved.
    void OnLateUpdate() override {
        if (Enable) Turn();
    }
    void Turn();

    Engine::Handle<Engine::Camera> camera_;
};

}  // namespace Code::System
