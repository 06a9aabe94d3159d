#pragma once

#include "base/geometry/curves/Curve.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/view/Camera.h"

namespace Varnis::Engine3D {

// Flies the camera of its object: W, A, S, D and the wheel lead along its view, Space or Q up and E down, and
// the mouse turns it while its right button is held. Left Shift makes it fast.
//
// Whoever derives from it calls its OnStart and OnUpdate from their own.
class FreeCamera : public ::Engine::Component {
public:
    FreeCamera(::Engine::GameObject& object);

    // Where it looks, in degrees, and where it is.
    struct CameraState {
        Geometry::Vector3 Angles;
        Geometry::Vector3 Place;
    };

    float boost = 1.5f;  // each 1 doubles its speed
    // In so many seconds it gets to a hundredth of its way.
    float positionLerpTime = 0.2f;
    float rotationLerpTime = 0.01f;
    // By how much the mouse turns it, for the length of its way.
    Geometry::Curve mouseSensitivityCurve;
    bool invertY = true;

    const ::Engine::Handle<::Engine::Camera>& Camera() const noexcept { return camera_; }
    // Stays where the object is now.
    void ResetFromTransform();

    void Describe(::Engine::Fields& fields) override;

protected:
    void OnEnabled() override { ResetFromTransform(); }
    void OnStart() override;
    void OnUpdate() override;

    // In metres a second.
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
