#pragma once

#include <optional>

#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/Space.h"

namespace Quen {

// Turns the camera of the lobby as the player drags. The camera belongs to a rig, which is the object of this
// component. It swings out, and returns after five seconds of rest. A drag ends where a window is below the
// finger. While a window is open above the hub, none begins.
class SceneCameraManager final : public Engine::Component {
public:
    using Component::Component;

    Engine::Vector3 backRotation;  // the angles to which the rig returns; at first those of the scene
    float rotateSmooth = 2;        // the share of its speed that the camera loses per second

private:
    // The way back to backRotation.
    struct Recovery {
        Engine::Vector3 From;
        float Seconds = 0;
    };

    void OnCreated() override;
    void OnUpdate() override;
    // The finger may be lifted while the lobby is hidden.
    void OnDisabled() override { LetGo(); }

    void FollowPointer();
    void LetGo();
    void CameraRotate(float seconds);
    void Turn(float seconds);
    void Rest(float seconds);
    void Recover(float seconds);
    bool IsAway() const;

    float rotateSpeedX_ = 0;  // degrees per second
    float rotateSpeedY_ = 0;
    bool isDown_ = false;
    std::int64_t finger_ = 0;  // that turned last
    Engine::Vector2 startPosition_;
    float deltaX_ = 0;  // pixels since the last frame
    float deltaY_ = 0;
    float fronzeTime_ = 0;  // seconds for which the camera has been still
    std::optional<Recovery> recovery_;
};

}  // namespace Quen
