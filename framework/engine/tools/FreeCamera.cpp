#include "framework/engine/tools/FreeCamera.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <utility>

#include "platform/engine/Application.h"
#include "platform/engine/scene/Fields.h"

namespace Varnis::Engine3D {

using ::Engine::Application;
using ::Engine::Input;
using Geometry::Vector2;
using Geometry::Vector3;
using Window::Key;
namespace Space = ::Engine::Space;

namespace {

const Input& PlayerInput() {
    return Application::Current().Input();
}

// The share of the way that is done in `seconds`, if a hundredth of the way is left after `lerpTime` seconds.
float ShareOf(float lerpTime, float seconds) {
    constexpr float LogHundredth = -4.605171f;
    return std::clamp(1 - std::exp(LogHundredth / lerpTime * seconds), 0.0f, 1.0f);
}

}  // namespace

FreeCamera::FreeCamera(::Engine::GameObject& object) : Component(object) {
    mouseSensitivityCurve.Keys.Add(std::make_shared<Geometry::CurveKey>(0, 0.5f, 0, 5));
    mouseSensitivityCurve.Keys.Add(std::make_shared<Geometry::CurveKey>(1, 2.5f));
}

void FreeCamera::Describe(::Engine::Fields& fields) {
    fields("boost", boost);
    fields("positionLerpTime", positionLerpTime);
    fields("rotationLerpTime", rotationLerpTime);
    fields("invertY", invertY);
}

void FreeCamera::OnStart() {
    camera_ = Object().GetComponent<::Engine::Camera>();
}

void FreeCamera::ResetFromTransform() {
    const ::Engine::Transform& place = Object().Transform();
    target_ = interpolating_ = {place.Angles(), place.Position()};
}

void FreeCamera::OnUpdate() {
    const auto seconds = static_cast<float>(Application::Current().Loop().PhysicsStepSeconds());
    if (IsCameraRotationAllowed()) Turn(seconds);
    Move(seconds);
    const auto approach = [](Vector3& value, const Vector3& target, float share) {
        value = value + (target - value) * share;
    };
    approach(interpolating_.Angles, target_.Angles, ShareOf(rotationLerpTime, seconds));
    approach(interpolating_.Place, target_.Place, ShareOf(positionLerpTime, seconds));
    Object().Transform().SetAngles(interpolating_.Angles);
    Object().Transform().SetPosition(interpolating_.Place);
}

void FreeCamera::Turn(float seconds) {
    const Vector2 mouse = GetInputLookRotation() * (seconds * 5);
    const Vector2 turned(mouse.X, invertY ? -mouse.Y : mouse.Y);
    const float factor = mouseSensitivityCurve.Evaluate(turned.Length());
    target_.Angles = target_.Angles + Vector3(turned.Y, turned.X, 0) * factor;
}

void FreeCamera::Move(float seconds) {
    boost += GetBoostFactor();
    const float speed = std::exp2(boost) * (IsBoostPressed() ? 10 : 1);
    const Vector3 way = GetInputTranslationDirection() * (seconds * speed);
    target_.Place = target_.Place + Space::Turn(Space::Euler(target_.Angles), way);
}

Vector3 FreeCamera::GetInputTranslationDirection() const {
    constexpr std::array<std::pair<Key, Vector3>, 7> ways = {{{Key::W, Space::Forward},
                                                              {Key::S, {0, 0, -1}},
                                                              {Key::A, {-1, 0, 0}},
                                                              {Key::D, Space::Right},
                                                              {Key::Space, Space::Up},
                                                              {Key::Q, Space::Up},
                                                              {Key::E, {0, -1, 0}}}};
    const Input& input = PlayerInput();
    Vector3 direction = Space::Forward * (20 * input.Axis("Mouse ScrollWheel"));
    // Space and Q together count once.
    for (const auto& [key, way] : ways)
        if (input.IsHeld(key) && !(key == Key::Q && input.IsHeld(Key::Space))) direction = direction + way;
    return direction;
}

Vector2 FreeCamera::GetInputLookRotation() const {
    return Vector2(PlayerInput().Axis("Mouse X"), PlayerInput().Axis("Mouse Y")) * 10;
}

bool FreeCamera::IsBoostPressed() const {
    return PlayerInput().IsHeld(Key::LeftShift);
}

bool FreeCamera::IsCameraRotationAllowed() const {
    return PlayerInput().IsHeld(Key::MouseRight);
}

}  // namespace Varnis::Engine3D
