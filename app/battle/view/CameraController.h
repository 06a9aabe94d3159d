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
    Engine::Vector2 DragDelta;  // since the last frame
};

// Follows the watched runner from behind and above, and turns as the player drags. The camera is a child of a
// pivot, which moves with the runner and has the yaw and pitch. Functions that move the camera itself leave
// the pivot alone. In each frame this is updated after everything else, and tells InputBase where "forward"
// is.
//
// Times are in seconds, lengths in metres, angles in degrees.
class CameraController final : public Engine::Component, public Varnis::ListenerOwner {
public:
    using Component::Component;

    // Takes the camera of FightBase::CameraRoot, or else one below this object. Until then, and without a
    // camera, nothing here moves anything.
    void Initialized();

    // Place and angles of the camera relative to the pivot, without the offset of SetCamera.
    Engine::Vector3 initCameraPos{0, 4, -5};
    Engine::Vector3 initCameraRot{30, 0, 0};
    // How quickly the pivot follows the runner and the wanted angles: after t seconds, exp(-t * value) of the
    // way is left.
    float moveSmooth = 15;
    float rotateSmooth = 25;
    float joysticktSpeed = 5;  // degrees a second with the stick fully to the side, see isCameraAssist
    // Degrees for each unit of the axes "Mouse X" and "Mouse Y". At 0, the mouse does not turn the camera.
    Engine::Vector2 rotateSpeed;
    // The same for each unit of CameraAxes and CameraRotate, which tell what fingers do.
    Engine::Vector2 fingerSpeed;
    float limitMax = 20;   // the highest pitch that drags can reach
    float limitMin = -20;  // the lowest one
    // The camera turns by itself to where the runner faces, as on a slide.
    bool IsLookAtTarget = false;
    bool lockInputRot = false;
    bool isCameraAssist = false;

    // ---- Whom it follows

    // Null for nobody: then the camera stays where it is. It jumps to the next target.
    void SetTarget(Engine::Transform* target);
    void StartCameraUpdate() noexcept { following_ = true; }
    void StopCameraUpdate() noexcept { following_ = false; }
    // The pivot stays where it is for a second.
    void ResetOutControlTime() noexcept { outControlTime_ = 1; }
    void ClearOutControlTime() noexcept { outControlTime_ = 0; }

    // ---- Where it looks

    float RotateX() const noexcept { return rotateX_; }  // yaw
    float RotateY() const noexcept { return rotateY_; }  // pitch
    // Both do nothing while a tutorial has locked their angle.
    void SetRotateX(float yaw);
    void SetRotateY(float pitch);
    // Sets yaw and pitch, also while a tutorial has locked them.
    void SetRotateValue(float rotXZ, float rotY);
    // Above 0, moving the stick to the side also turns the camera to that side.
    void RefreshCameraControlSetting(float assist) noexcept { isCameraAssist = assist > 0; }
    void ChangeReverse(bool reverse) noexcept { reverse_ = reverse; }
    // Where drags on the screen come from; null without such controls.
    void SetCameraRotateUI(std::shared_ptr<CameraRotate> rotate) { cameraRotate_ = std::move(rotate); }
    void BindUI(std::shared_ptr<CameraAxes> axes) { cameraAxes_ = std::move(axes); }

    // ---- The camera itself

    Engine::Handle<Engine::Camera> RoleCamera() const { return roleCamera_; }
    Engine::Vector3 CameraPos() const { return initCameraPos + cameraOffset_; }
    Engine::Handle<Engine::GameObject> Pivot() const { return roleCameraParent_; }
    // Moves the camera's place behind the runner by `offset`.
    void SetCamera(const Engine::Vector3& offset);
    // Moves the camera back to its place behind the runner.
    void ReturnCamera(float duration);
    // Moves the camera to where `place` is in the world; at once when `duration` is 0.
    void SetCameraPos(const Engine::Transform& place, float duration);
    // Moves the camera to a place below the pivot, or turns it to these angles there.
    void DoLocalMove(const Engine::Vector3& end, float during);
    void DOLocalRotate(const Engine::Vector3& end, float during);
    void KillLocalMove();
    void KillLocalRotate();
    // Looks from `offset` at a figure that stands at `place`.
    void LookTransformPos(const Engine::Transform& place, const Engine::Vector3& offset);
    // Looks into the face of a runner, and stays with him. Other runners near him are hidden.
    void LookInFace(const Engine::Transform& runner);
    // Like LookInFace, for the end of a race. The camera moves there softly if it is near and in front of the
    // runner. `yaw` is where he will look when he stands still.
    void ComeToFace(const Engine::Transform& runner, float yaw);
    bool IsInFace() const { return static_cast<bool>(faced_); }
    // Stops what moves the camera itself, also LookInFace.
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
    // In degrees, to the right and up.
    void Drag(const Engine::Vector2& turn);
    bool IsDragging() const;
    void RotateLookAtTarget(float seconds);
    void RotateRecover(float seconds);

    Engine::Handle<Engine::GameObject> roleCameraParent_;  // the pivot
    Engine::Handle<Engine::Camera> roleCamera_;
    Engine::Handle<Engine::GameObject> followTarget_;
    Engine::Vector3 lastTargetPosition_;
    bool arrives_ = false;  // the target is new, so the pivot jumps to it
    Lookout lookout_;
    ClearSight clearSight_;
    Engine::Handle<Engine::GameObject> faced_;  // the runner whose face is shown; null for nobody
    Engine::Vector3 faceWay_;                   // from that runner to the camera
    float faceYaw_ = 0;                         // yaw of the side on which the camera should stand
    bool isEnd_ = false;                        // whether that runner has ended his race
    Engine::Vector3 cameraOffset_;
    std::shared_ptr<CameraRotate> cameraRotate_;
    std::shared_ptr<CameraAxes> cameraAxes_;
    Kui::Tweens tweens_;  // motions of the camera itself
    Kui::Ref<Kui::Tween> localMove_;
    Kui::Ref<Kui::Tween> localRotate_;
    float rotateX_ = 0;
    float rotateY_ = 0;
    float outControlTime_ = 0;
    bool reverse_ = false;
    bool following_ = true;
};

}  // namespace Fight
