#pragma once

#include <optional>

#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/Space.h"

namespace Quen {

// Turns the camera of the lobby about its rig, the object of this, as the player drags. It swings out, and
// comes back after five seconds of rest. Whatever lies under the finger in a window is not dragged past, and
// while a window is open above the hub, the camera stays where it is.
class SceneCameraManager final : public Engine::Component {
public:
    using Component::Component;

    Engine::Vector3 backRotation;  // where it rests, in degrees; at first, as the scene has placed the rig
    float rotateSmooth = 2;        // the share of its speed that it loses, per second

private:
    // On its way back.
    struct Recovery {
        Engine::Vector3 From;
        float Seconds = 0;
    };

    void OnCreated() override;
    void OnUpdate() override;

    void FollowPointer();
    void CameraRotate(float seconds);
    void Turn(float seconds);
    void Rest(float seconds);
    void Recover(float seconds);
    bool IsAway() const;

    float rotateSpeedX_ = 0;  // degrees per second
    float rotateSpeedY_ = 0;
    bool isDown_ = false;
    Engine::Vector2 startPosition_;
    float deltaX_ = 0;  // pixels since the last frame
    float deltaY_ = 0;
    float fronzeTime_ = 0;  // for how long it has been still
    std::optional<Recovery> recovery_;
};

}  // namespace Quen
