#pragma once

#include <memory>

#include "app/battle/view/CameraAxes.h"
#include "app/battle/view/ClearSight.h"
#include "app/battle/view/Lookout.h"
#include "base/events/Event.h"
#include "framework/uikit/motion/Tweens.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/Transform.h"
#include "platform/engine/view/Camera.h"

namespace Fight {

class EntityView;

// How the player drags the camera on the screen.
struct CameraRotate {
    bool IsDrag = false;
    Engine::Vector2 DragDelta;

    void Clear() { DragDelta = {}; }
};

// Follows the watched runner from behind and above, and turns as the player drags. The camera stands below a
// pivot, which goes where the runner is and has the yaw and pitch; what moves the camera itself leaves the
// pivot alone. In each frame it moves after everything else, and tells the input where "forward" is.
//
// Times are in seconds, angles in degrees.
class CameraController final : public Engine::Component, public Varnis::ListenerOwner {
public:
    using Component::Component;

    // Takes the camera of FightBase::CameraRoot, or else one below this object. Until then, and without a
    // camera, nothing here moves anything.
    void Initialized();

    // Below the pivot, without the offset.
    Engine::Vector3 initCameraPos{0, 4, -5};
    Engine::Vector3 initCameraRot{30, 0, 0};
    // How quickly the pivot gets where it should be: the share of the way that it would make in a second.
    float moveSmooth = 15;
    float rotateSmooth = 25;
    float joysticktSpeed = 5;
    // By which drags turn it; until somebody sets it they don't.
    Engine::Vector2 rotateSpeed;
    float limitMax = 20;
    float limitMin = -20;
    // It turns by itself to where the runner faces, as on a slide.
    bool IsLookAtTarget = false;
    bool lockInputRot = false;
    bool isCameraAssist = false;

    // ---- Whom it follows

    // Null for nobody: then it stays, and is with the next one at once.
    void SetTarget(Engine::Transform* target);
    void StartCameraUpdate() noexcept { following_ = true; }
    void StopCameraUpdate() noexcept { following_ = false; }
    // The pivot stays where it is for a second.
    void ResetOutControlTime() noexcept { outControlTime_ = 1; }
    void ClearOutControlTime() noexcept { outControlTime_ = 0; }

    // ---- Where it looks

    float RotateX() const noexcept { return rotateX_; }  // yaw
    float RotateY() const noexcept { return rotateY_; }  // pitch
    // Not while a tutorial has locked them.
    void SetRotateX(float yaw);
    void SetRotateY(float pitch);
    // In any case.
    void SetRotateValue(float rotXZ, float rotY);
    // Turning the stick sideways swings the camera behind the runner.
    void RefreshCameraControlSetting(float assist) noexcept { isCameraAssist = assist > 0; }
    void ChangeReverse(bool reverse) noexcept { reverse_ = reverse; }
    // The player's drags: null for no controls on the screen.
    void SetCameraRotateUI(std::shared_ptr<CameraRotate> rotate) { cameraRotate_ = std::move(rotate); }
    void BindUI(std::shared_ptr<CameraAxes> axes) { cameraAxes_ = std::move(axes); }

    // ---- The camera itself

    Engine::Handle<Engine::Camera> RoleCamera() const { return roleCamera_; }
    Engine::Vector3 CameraPos() const { return initCameraPos + cameraOffset_; }
    Engine::Handle<Engine::GameObject> Pivot() const { return roleCameraParent_; }
    // Moves its place behind the runner.
    void SetCamera(const Engine::Vector3& offset);
    // Back behind the runner.
    void ReturnCamera(float duration);
    // To where something else is in the world; at once without a duration.
    void SetCameraPos(const Engine::Transform& place, float duration);
    // In front of a figure that stands there.
    void LookTransformPos(const Engine::Transform& place, const Engine::Vector3& offset);
    // Into the face of a runner, wherever he goes, with nobody beside him.
    void LookInFace(const Engine::Transform& runner);
    // The same at the end of a race: it comes nearer, if it does not have to go around him. Whoever still
    // walks shows his face when he has turned to `yaw`.
    void ComeToFace(const Engine::Transform& runner, float yaw);
    bool IsInFace() const { return static_cast<bool>(faced_); }
    // Lets it stay where it is.
    void KillTweener();

private:
    void OnLateUpdate() override;
    void OnDestroyed() override;

    void OnLocalPlayerChanged(const Engine::Handle<EntityView>& view);
    void RefreshCamera(float seconds);
    void Follow(float seconds);
    void Arrive(const Engine::Vector3& target);
    Lookout::Sight SeeRunner(const Engine::Vector3& place) const;
    void StayInFace(float seconds);
    float FindFreeSide(const Engine::Vector3& face, float yaw) const;
    void Turn(float seconds);
    void TakeDrags();
    void Drag(const Engine::Vector2& delta);
    bool IsDragging() const;
    void RotateLookAtTarget(float seconds);
    void RotateRecover(float seconds);

    Engine::Handle<Engine::GameObject> roleCameraParent_;  // the pivot
    Engine::Handle<Engine::Camera> roleCamera_;
    Engine::Handle<Engine::GameObject> followTarget_;
    Engine::Vector3 lastTargetPosition_;
    bool arrives_ = false;  // it was elsewhere in the last frame
    Lookout lookout_;
    ClearSight clearSight_;
    Engine::Handle<Engine::GameObject> faced_;  // alone in the picture
    Engine::Vector3 faceWay_;                   // from him to the camera
    float faceYaw_ = 0;                         // where it should stand
    bool isEnd_ = false;                        // of his race
    Engine::Vector3 cameraOffset_;
    std::shared_ptr<CameraRotate> cameraRotate_;
    std::shared_ptr<CameraAxes> cameraAxes_;
    Kui::Tweens tweens_;  // of the camera
    float rotateX_ = 0;
    float rotateY_ = 0;
    float outControlTime_ = 0;
    bool reverse_ = false;
    bool following_ = true;
};

}  // namespace Fight
