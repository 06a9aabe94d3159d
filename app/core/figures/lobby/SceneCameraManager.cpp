#include "app/core/figures/lobby/SceneCameraManager.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "app/core/Upstairs.h"
#include "framework/uikit/motion/Ease.h"
#include "framework/uikit/nodes/Root.h"
#include "platform/engine/Application.h"

namespace Quen {

using Engine::Vector3;

namespace {

constexpr float kStill = 0.001f;
constexpr float kSecondsOfRest = 5;
constexpr float kSecondsBack = 1.5f;
// Limits in degrees for a pitch of the rig above 180. A pitch below 180 is not limited.
constexpr float kLowest = 350, kHighest = 355;

float Slow(float speed, float share) {
    return speed - speed * share;
}

// From one angle to another, the shorter way round, in degrees.
float Way(float from, float to) {
    const float way = Engine::Space::Wrap(to - from);
    return way > 180 ? way - 360 : way;
}

}  // namespace

void SceneCameraManager::OnCreated() {
    backRotation = Object().Transform().LocalAngles();
}

void SceneCameraManager::OnUpdate() {
    FollowPointer();
    CameraRotate(static_cast<float>(Engine::Application::Current().Loop().FrameSeconds()));
}

void SceneCameraManager::FollowPointer() {
    const Engine::Application& application = Engine::Application::Current();
    const Engine::Input& input = application.Input();
    // The finger that came last, since others may rest on the screen. After it, the one before it turns.
    const auto& fingers = input.Fingers();
    const auto isFinger = [&](Window::FingerPhase phase) {
        return !fingers.empty() && fingers.back().phase == phase;
    };
    const Engine::Vector2& pointer = fingers.empty() ? input.Pointer() : fingers.back().position;
    const bool isOther = !fingers.empty() && std::exchange(finger_, fingers.back().id) != fingers.back().id;
    if (input.WentDown(Window::Key::MouseLeft) || isFinger(Window::FingerPhase::Began) || isOther) {
        LetGo();
        startPosition_ = pointer;
        isDown_ = !recovery_ && !Upstairs::Instance().Windows().IsExistWnd();
        if (isDown_) fronzeTime_ = 0;
    }
    if (!isDown_) return;
    // The root may hear of this frame's pointer only later.
    Kui::Root* const root = Kui::Root::Find();
    const bool isOnWindow = root && root->NodeAt({pointer.X, application.ScreenSize().Y - pointer.Y});
    if (input.WentUp(Window::Key::MouseLeft) || isFinger(Window::FingerPhase::Ended) ||
        isFinger(Window::FingerPhase::Cancelled) || isOnWindow) {
        LetGo();
    } else {
        deltaX_ = pointer.X - startPosition_.X;
        deltaY_ = pointer.Y - startPosition_.Y;
        startPosition_ = pointer;
    }
}

void SceneCameraManager::LetGo() {
    isDown_ = false;
    deltaX_ = deltaY_ = 0;
}

void SceneCameraManager::CameraRotate(float seconds) {
    const bool isStill = std::abs(rotateSpeedX_) < kStill && std::abs(rotateSpeedY_) < kStill;
    if (std::abs(deltaX_) > kStill)
        rotateSpeedY_ += deltaX_ * 0.2f;
    else if (std::abs(rotateSpeedY_) > kStill)
        rotateSpeedY_ = Slow(rotateSpeedY_, rotateSmooth * seconds);
    if (std::abs(deltaY_) > kStill)
        rotateSpeedX_ = std::clamp(rotateSpeedX_ + deltaY_ * 0.4f, -20.0f, 20.0f);
    else if (std::abs(rotateSpeedX_) > kStill)
        rotateSpeedX_ = Slow(rotateSpeedX_, rotateSmooth * seconds);

    if (recovery_)
        Recover(seconds);
    else if (isStill)
        Rest(seconds);
    if (std::abs(rotateSpeedX_) > 0.1f || std::abs(rotateSpeedY_) > 0.1f) Turn(seconds);
}

void SceneCameraManager::Turn(float seconds) {
    Engine::Transform& rig = Object().Transform();
    rig.Rotate({rotateSpeedX_ * seconds, rotateSpeedY_ * seconds, 0});
    Vector3 angles = rig.LocalAngles();
    const float pitch = angles.X;
    if (pitch > 180) angles.X = std::clamp(pitch, kLowest, kHighest);
    if (angles.X != pitch) rotateSpeedX_ = deltaY_ = 0;
    angles.Z = 0;
    rig.SetLocalAngles(angles);
}

// ---- The way back

bool SceneCameraManager::IsAway() const {
    const Vector3 angles = Object().Transform().LocalAngles();
    return std::abs(Way(backRotation.X, angles.X)) > 0.01f || std::abs(Way(backRotation.Y, angles.Y)) > 0.01f;
}

void SceneCameraManager::Rest(float seconds) {
    fronzeTime_ += seconds;
    if (fronzeTime_ <= kSecondsOfRest || !IsAway()) return;
    fronzeTime_ = 0;
    const Vector3 angles = Object().Transform().LocalAngles();
    const auto& [x, y, z] = backRotation;
    recovery_ = {{x + Way(x, angles.X), y + Way(y, angles.Y), z + Way(z, angles.Z)}};
}

void SceneCameraManager::Recover(float seconds) {
    recovery_->Seconds += seconds;
    const float share = std::min(recovery_->Seconds / kSecondsBack, 1.0f);
    Object().Transform().SetLocalAngles(
        Vector3::Lerp(recovery_->From, backRotation, Kui::Shape(Kui::Ease::ExponentialOut, share)));
    if (share == 1) recovery_.reset();
}

}  // namespace Quen
