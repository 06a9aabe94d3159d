#pragma once

#include "base/geometry/curves/Curve.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/view/Camera.h"

namespace Varnis::Engine3D {

// Flies the camera of its object. W, A, S, D and the wheel move it along its view, Space or Q up, and E down.
// The mouse turns it while the right button is held. Left Shift makes it faster.
//
// A derived class has to call OnStart and OnUpdate of this class from its own.
class FreeCamera : public ::Engine::Component {
public:
    FreeCamera(::Engine::GameObject& object);

    // Where the camera looks, in degrees, and where it is, in metres.
    struct CameraState {
        Geometry::Vector3 Angles;
        Geometry::Vector3 Place;
    };

    float boost = 1.5f;  // adding 1 doubles the speed
    // The seconds after which a hundredth of the way is left.
    float positionLerpTime = 0.2f;
    float rotationLerpTime = 0.01f;
    // How strongly the mouse turns the camera, by the length of the mouse's way.
    Geometry::Curve mouseSensitivityCurve;
    bool invertY = true;

    const ::Engine::Handle<::Engine::Camera>& Camera() const noexcept { return camera_; }
    // Lets the camera stay where the object is now.
    void ResetFromTransform();

    void Describe(::Engine::Fields& fields) override;

protected:
    void OnEnabled() override { ResetFromTransform(); }
    void OnStart() override;
    void OnUpdate() override;

    // In metres a second, before `boost` is applied.
    virtual Geometry::Vector3 GetInputTranslationDirection() const;
    virtual float GetBoostFactor() const { return 0; }
    virtual Geometry::Vector2 GetInputLookRotation() const;
    virtual bool IsBoostPressed() const;
    virtual bool IsCameraRotationAllowed() const;

private:
    void Turn(float seconds);
    void Move(float seconds);

    CameraState target_;
    CameraState interpolating_;
    ::Engine::Handle<::Engine::Camera> camera_;
};

}  // namespace Varnis::Engine3D
