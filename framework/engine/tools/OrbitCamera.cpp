#include "framework/engine/tools/OrbitCamera.h"

#include <algorithm>

#include "platform/engine/Application.h"
#include "platform/engine/scene/Fields.h"

namespace Varnis::Engine3D {

using ::Engine::GameObject;
using Geometry::Quaternion;
using Geometry::Vector3;
using Window::Key;
namespace Space = ::Engine::Space;

void OrbitCamera::OnStart() {
    camera_ = Object().GetComponent<::Engine::Camera>();
}

void OrbitCamera::OnUpdate() {
    if (Target && Target->IsActiveInScene()) InternalUpdate(*Target);
}

void OrbitCamera::InternalUpdate(GameObject& target) {
    const ::Engine::Input& input = ::Engine::Application::Current().Input();
    const float haste = input.IsHeld(Key::LeftShift) ? 2 : 1;
    Distance =
        std::clamp(Distance - input.Axis("Mouse ScrollWheel") * ScrollFactor * haste, 0.0f, MaxDistance);

    const bool turnsTarget = input.IsHeld(Key::MouseRight),
               isHeld = turnsTarget || input.IsHeld(Key::MouseLeft);
    if (isHeld) {
        HorizontalAngle += input.Axis("Mouse X") * RotateFactor;
        VerticalAngle += input.Axis("Mouse Y") * RotateFactor;
    }
    if (turnsTarget) OnTargetRotation(target, Space::Euler({0, HorizontalAngle, 0}));

    const Quaternion rotation = Space::Euler({-VerticalAngle, HorizontalAngle, 0});
    Vector3 place =
        target.Transform().Position() + TargetOffset - Space::Turn(rotation, Space::Forward) * Distance;
    ::Engine::Transform& own = Object().Transform();
    // The height only follows slowly, so that the picture stays calm when the target jumps.
    if (!isHeld) place.Y = own.Position().Y + (place.Y - own.Position().Y) * 0.25f;
    own.SetPosition(place);
    own.SetRotation(rotation);
}

void OrbitCamera::Describe(::Engine::Fields& fields) {
    fields("target", Target);
    fields("offset", TargetOffset);
    fields("distance", Distance);
    fields("maxDistance", MaxDistance);
    fields("scrollFactor", ScrollFactor);
    fields("rotateFactor", RotateFactor);
    fields("horizontalAngle", HorizontalAngle);
    fields("verticalAngle", VerticalAngle);
}

void OrbitCamera::OnTargetRotation(GameObject& target, const Quaternion& rotation) {
    target.Transform().SetRotation(rotation);
}

}  // namespace Varnis::Engine3D
