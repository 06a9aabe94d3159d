#pragma once

#include "platform/engine/scene/Component.h"
#include "platform/engine/view/Camera.h"

namespace Varnis::Engine3D {

// Lets the camera of its object circle around another one: the mouse turns it while a button is held, and the
// wheel brings it nearer. With the right button the target turns along, so that one sees its back.
//
// Whoever derives from it calls its OnStart and OnUpdate from their own.
class OrbitCamera : public ::Engine::Component {
public:
    using Component::Component;

    ::Engine::Handle<::Engine::GameObject> Target;
    Geometry::Vector3 TargetOffset{0, 1, 0};
    float Distance = 30;
    float MaxDistance = 100;
    float ScrollFactor = 5;  // metres a notch
    float RotateFactor = 1;
    float HorizontalAngle = 0;  // in degrees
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
