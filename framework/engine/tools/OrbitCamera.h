#pragma once

#include "platform/engine/scene/Component.h"
#include "platform/engine/view/Camera.h"

namespace Varnis::Engine3D {

// Lets the camera of its object circle around another object. The mouse turns the camera while a button is
// held, and the wheel brings it nearer. With the right button the target turns as well, so that its back is
// seen.
//
// A derived class has to call OnStart and OnUpdate of this class from its own.
class OrbitCamera : public ::Engine::Component {
public:
    using Component::Component;

    ::Engine::Handle<::Engine::GameObject> Target;
    Geometry::Vector3 TargetOffset{0, 1, 0};  // in metres
    float Distance = 30;                      // in metres
    float MaxDistance = 100;                  // in metres
    float ScrollFactor = 5;                   // metres a notch
    float RotateFactor = 1;                   // degrees for a unit of the mouse's axes
    float HorizontalAngle = 0;                // in degrees
    float VerticalAngle = -45;

    const ::Engine::Handle<::Engine::Camera>& Camera() const noexcept { return camera_; }

    void Describe(::Engine::Fields& fields) override;

protected:
    void OnStart() override;
    void OnUpdate() override;

    virtual void InternalUpdate(::Engine::GameObject& target);
    virtual void OnTargetRotation(::Engine::GameObject& target, const Geometry::Quaternion& rotation);

private:
    ::Engine::Handle<::Engine::Camera> camera_;
};

}  // namespace Varnis::Engine3D
