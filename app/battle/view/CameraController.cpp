#include "app/battle/view/CameraController.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/InputBase.h"
#include "app/battle/view/EntityView.h"
#include "platform/engine/Application.h"
#include "platform/lockstep/numbers/Floats.h"
#include "platform/lockstep/physics/Physics3D.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/model/systems/ObjectLayer.h"
#include "simulation/rules/characters/RoleFlags.h"

namespace Fight {

using Engine::Quaternion;
using Engine::Transform;
using Engine::Vector2;
using Engine::Vector3;
namespace Space = Engine::Space;

namespace {

// Metres. A target that moves farther in one frame was put there: the camera jumps to it, and does not fly
// through the course.
constexpr float LongestWay = 6;
constexpr float RunnerHeight = 0.8f;  // metres from a runner's feet to his middle
// How quickly keys turn the camera, in units of the axis "Mouse X" a second.
constexpr float TurnByKeys = 70;
// When the camera looks into a runner's face: its height and distance, and the height at which it looks, in
// metres. After a race it stands farther away, since winners jump.
constexpr float FaceHeight = 1.63f;
constexpr float FaceDistance = 3.4f, FaceMiddle = 1.45f;
constexpr float EndDistance = 4.6f, EndMiddle = 1.75f;

// Whether the player uses the controls on the screen. They turn the camera as well.
bool IsMobile() {
    FightBase* const fight = FightBase::Inst();
    return fight && !fight->Input().usePCInput;
}

// The right stick of a game pad counts as well, since it moves the mouse.
bool IsMouseDragging() {
    return Engine::Application::Current().Input().IsHeld(Window::Key::MouseRight) ||
           (FightBase::Inst() && FightBase::Inst()->Input().isCameraStickAway);
}

float TurnOfKeys() {
    const Engine::Input& input = Engine::Application::Current().Input();
    return static_cast<float>(input.IsHeld(Window::Key::R) - input.IsHeld(Window::Key::Q));
}

// Null for whoever is no runner in the present battle.
const Simulation::Role* RoleOf(const Engine::GameObject& runner) {
    const Simulation::Frame* const frame = FightBase::PredictedFrame();
    const auto view = runner.GetComponent<EntityView>();
    return frame && view ? frame->TryGet<Simulation::Role>(view->Entity) : nullptr;
}

// The share of a way that is left after `seconds`, at any frame rate. `speed` is per second.
float Rest(float speed, float seconds) {
    return std::exp(-speed * seconds);
}

}  // namespace

void CameraController::Initialized() {
    FightBase* const fight = FightBase::Inst();
    const bool hasContainer = fight && fight->CameraRoot;
    roleCameraParent_ = hasContainer ? fight->CameraRoot : ObjectHandle(Object());
    const auto& own = Object().Transform().Children();
    if (!own.empty()) own.front()->SetActive(!hasContainer);
    roleCamera_ = roleCameraParent_->FindComponent<Engine::Camera>(Engine::Search::Everything);
    if (roleCamera_) {
        Transform& camera = roleCamera_->Object().Transform();
        camera.SetLocal(CameraPos(), Space::Euler(initCameraRot), camera.LocalScale());
    }
    if (fight) fight->LocalPlayerChanged.Add<&CameraController::OnLocalPlayerChanged>(this);
}

void CameraController::OnLocalPlayerChanged(const Engine::Handle<EntityView>& view) {
    if (view) SetTarget(&view->Object().Transform());
}

void CameraController::SetTarget(Transform* target) {
    followTarget_ = target ? ObjectHandle(target->Object()) : nullptr;
    arrives_ = target != nullptr;
}

void CameraController::SetRotateX(float yaw) {
    if (!FightBase::Inst() || FightBase::Inst()->Input().lockCameraX == 0) rotateX_ = yaw;
}

void CameraController::SetRotateY(float pitch) {
    if (!FightBase::Inst() || FightBase::Inst()->Input().lockCameraY == 0) rotateY_ = pitch;
}

void CameraController::SetRotateValue(float rotXZ, float rotY) {
    rotateX_ = rotXZ;
    rotateY_ = rotY;
}

void CameraController::OnLateUpdate() {
    if (!roleCameraParent_) return;
    if (FightBase* const fight = FightBase::Inst())
        fight->Input().CameraAngleAxisY = roleCameraParent_->Transform().LocalAngles().Y;
    const Engine::FrameLoop& loop = Object().Home().Loop();
    const auto seconds = static_cast<float>(loop.FrameSeconds());
    // When the one whose face is shown is gone, he sinks on, and the camera stays.
    const Simulation::Role* const faced = faced_ ? RoleOf(*faced_) : nullptr;
    const bool isGone = faced && !Simulation::RoleRules::Is(*faced, Simulation::RoleRules::IsEnable);
    if (following_ && !isGone) RefreshCamera(seconds);
    if (cameraRotate_) cameraRotate_->DragDelta = {};
    tweens_.Step(seconds, seconds);
    if (!roleCamera_ || isGone) return;
    if (faced_) StayInFace(seconds);
    constexpr float room = 4;  // metres around the runner whose face is shown; others in it are hidden
    const auto watched = faced_ ? faced_ : following_ ? followTarget_ : nullptr;
    // While the runner is gone, what has faded stays faint, since he comes back behind it.
    if (watched || !following_) clearSight_.Update(*roleCamera_, watched.Get(), seconds, faced_ ? room : 0);
}

void CameraController::RefreshCamera(float seconds) {
    if (!followTarget_) {
        lookout_.Pass(seconds);
        return Turn(seconds);
    }
    if (outControlTime_ > 0) {
        outControlTime_ -= seconds;
        return;
    }
    Follow(seconds);
    if (!lockInputRot) TakeDrags();
    if (IsLookAtTarget)
        RotateLookAtTarget(seconds);
    else if (isCameraAssist)
        RotateRecover(seconds);
    Turn(seconds);
}

void CameraController::Turn(float seconds) {
    Transform& pivot = roleCameraParent_->Transform();
    const Quaternion wanted = Space::Euler({rotateY_ + lookout_.Pitch(), rotateX_, 0});
    pivot.SetLocalRotation(Quaternion::Slerp(wanted, pivot.LocalRotation(), Rest(rotateSmooth, seconds)));
}

// Takes it that the runner moved evenly since the last frame, so that the distance to him stays the same at
// an uneven frame rate.
void CameraController::Follow(float seconds) {
    if (!(seconds > 0)) return;
    Transform& pivot = roleCameraParent_->Transform();
    const Vector3 place = followTarget_->Transform().Position();
    const Vector3 last = std::exchange(lastTargetPosition_, place);
    if (std::exchange(arrives_, false) || Vector3::Distance(last, place) > LongestWay) return Arrive(place);
    lookout_.Pass(SeeRunner(place), seconds);
    const Vector3 behind = (place - last) / (seconds * moveSmooth);
    const Vector3 way = (pivot.Position() - last + behind) * Rest(moveSmooth, seconds) - behind;
    pivot.SetLocalPosition({place.X + way.X, lookout_.Height(), place.Z + way.Z});
}

void CameraController::Arrive(const Vector3& target) {
    Transform& pivot = roleCameraParent_->Transform();
    lookout_.Begin(target.Y);
    pivot.SetLocalPosition(target);
    pivot.SetLocalRotation(Space::Euler({rotateY_, rotateX_, 0}));
    if (faced_ || !roleCamera_) return;
    KillTweener();
    Transform& camera = roleCamera_->Object().Transform();
    camera.SetLocal(CameraPos(), Space::Euler(initCameraRot), camera.LocalScale());
}

Lookout::Sight CameraController::SeeRunner(const Vector3& place) const {
    Lookout::Sight sight{.Runner = place.Y, .Ground = place.Y, .Least = {}};
    const Simulation::Frame* const frame = FightBase::PredictedFrame();
    const Simulation::Role* const role = RoleOf(*followTarget_);
    if (!role) return sight;
    // Metres from the highest tower down to the sea.
    constexpr float deepest = 60;
    const auto cast = [&](const Vector3& from, const Vector3& to) {
        return frame->Physics().CastLine(Lockstep::ToFixed(from), Lockstep::ToFixed(to),
                                         ~Simulation::ObjectLayerMask::Player);
    };
    const auto findGround = [&](const Vector3& from) -> std::optional<float> {
        const auto hit = cast(from, from - Space::Up * deepest);
        if (!hit) return {};
        return Lockstep::ToVector(hit->Point).Y;
    };
    // A runner at a rim can stand on the ground with nothing below his middle.
    const auto ground = findGround(place + Space::Up * RunnerHeight);
    if (ground || !Simulation::RoleRules::Is(*role, Simulation::RoleRules::IsGrounded)) sight.Ground = ground;
    // While the runner falls, the camera may still be above the edge from which he came, and has to stay
    // clear of it. When a floor has closed above him, the camera passes through it.
    constexpr float clear = 1.5f;
    if (roleCamera_ && place.Y < lookout_.Height() - clear / 2) {
        const Vector3 eye = roleCamera_->Object().Transform().Position();
        const float above = std::min(eye.Y - roleCameraParent_->Transform().Position().Y, CameraPos().Y);
        const Vector3 head = place + Space::Up * RunnerHeight;
        const auto edge = findGround(eye);
        if (edge && !cast(head, {head.X, std::max(head.Y, eye.Y), head.Z}))
            sight.Least = *edge + clear - above;
    }
    return sight;
}

bool CameraController::IsDragging() const {
    if (!IsMobile()) return IsMouseDragging() || TurnOfKeys() != 0;
    return (cameraAxes_ && cameraAxes_->IsDragging()) || (cameraRotate_ && cameraRotate_->IsDrag);
}

void CameraController::TakeDrags() {
    if (!IsDragging()) return;
    if (!IsMobile()) {
        const Engine::Input& input = Engine::Application::Current().Input();
        const auto seconds = static_cast<float>(Object().Home().Loop().FrameSeconds());
        const Vector2 keys(TurnOfKeys() * TurnByKeys * seconds, 0);
        const Vector2 mouse(input.Axis("Mouse X"), input.Axis("Mouse Y"));
        return Drag((IsMouseDragging() ? keys + mouse : keys) * rotateSpeed);
    }
    if (cameraAxes_ && cameraAxes_->IsDragging()) Drag(cameraAxes_->AxesValue() * fingerSpeed);
    if (cameraRotate_ && cameraRotate_->IsDrag) Drag(cameraRotate_->DragDelta * fingerSpeed);
}

void CameraController::Drag(const Vector2& turn) {
    SetRotateX(rotateX_ + turn.X);
    const float pitch = rotateY_ - turn.Y * (reverse_ ? -1.0f : 1.0f);
    SetRotateY(std::clamp(pitch, limitMin, limitMax));
}

void CameraController::RotateLookAtTarget(float seconds) {
    if (IsDragging()) return;
    const Quaternion wanted = Space::Euler({0, followTarget_->Transform().Angles().Y, 0});
    const float rest = Rest(rotateSmooth * 0.1f, seconds);
    SetRotateX(Space::Angles(Quaternion::Slerp(wanted, Space::Euler({0, rotateX_, 0}), rest)).Y);
}

void CameraController::RotateRecover(float seconds) {
    if (IsDragging() || !FightBase::Inst()) return;
    SetRotateX(rotateX_ + FightBase::Inst()->Input().Joystickt.X * joysticktSpeed * seconds);
}

void CameraController::SetCamera(const Vector3& offset) {
    cameraOffset_ = offset;
    ReturnCamera(0.5f);
}

void CameraController::ReturnCamera(float duration) {
    KillTweener();
    if (!roleCamera_) return;
    const Transform& camera = roleCamera_->Object().Transform();
    // From far away the camera jumps near its place, and moves only the last metres softly. So it does when
    // it looks elsewhere, as into a face, since it would whirl through the crowd.
    constexpr float farAway = 25, ahead = 0.5f;
    const bool isFar = Vector3::Distance(camera.LocalPosition(), CameraPos()) > farAway ||
                       Space::Turn(camera.LocalRotation(), Space::Forward).Z < ahead;
    const Vector3 from = isFar ? CameraPos() * 1.6f : camera.LocalPosition();
    const Quaternion turn = isFar ? Space::Euler(initCameraRot) : camera.LocalRotation();
    tweens_.Start(0.0f, 1.0f, duration).OnStep([this, from, turn](float share) {
        if (!roleCamera_) return;
        Transform& moved = roleCamera_->Object().Transform();
        moved.SetLocal(Vector3::Lerp(from, CameraPos(), share),
                       Quaternion::Slerp(turn, Space::Euler(initCameraRot), share), moved.LocalScale());
    });
}

void CameraController::SetCameraPos(const Transform& place, float duration) {
    KillTweener();
    if (!roleCamera_) return;
    Transform& camera = roleCamera_->Object().Transform();
    const Vector3 from = camera.Position(), to = place.Position();
    const Quaternion turn = camera.Rotation(), wanted = place.Rotation();
    if (!(duration > 0)) {
        camera.SetPosition(to);
        camera.SetRotation(wanted);
        return;
    }
    tweens_.Start(0.0f, 1.0f, duration).OnStep([this, from, to, turn, wanted](float share) {
        if (!roleCamera_) return;
        Transform& moved = roleCamera_->Object().Transform();
        moved.SetPosition(Vector3::Lerp(from, to, share));
        moved.SetRotation(Quaternion::Slerp(turn, wanted, share));
    });
}

void CameraController::DoLocalMove(const Vector3& end, float during) {
    KillLocalMove();
    if (!roleCamera_) return;
    const Vector3 from = roleCamera_->Object().Transform().LocalPosition();
    localMove_ = tweens_.Hold(tweens_.Start(0.0f, 1.0f, during).OnStep([this, from, end](float share) {
        if (roleCamera_) roleCamera_->Object().Transform().SetLocalPosition(Vector3::Lerp(from, end, share));
    }));
}

void CameraController::DOLocalRotate(const Vector3& end, float during) {
    KillLocalRotate();
    if (!roleCamera_) return;
    const Quaternion turn = roleCamera_->Object().Transform().LocalRotation(), wanted = Space::Euler(end);
    localRotate_ = tweens_.Hold(tweens_.Start(0.0f, 1.0f, during).OnStep([this, turn, wanted](float share) {
        if (roleCamera_)
            roleCamera_->Object().Transform().SetLocalRotation(Quaternion::Slerp(turn, wanted, share));
    }));
}

void CameraController::KillLocalMove() {
    if (localMove_) localMove_->Stop();
}

void CameraController::KillLocalRotate() {
    if (localRotate_) localRotate_->Stop();
}

void CameraController::LookTransformPos(const Transform& place, const Vector3& offset) {
    KillTweener();
    if (!roleCamera_) return;
    Transform& camera = roleCamera_->Object().Transform();
    camera.SetPosition(place.Position() + Space::Up * 1.25f + offset);
    camera.LookAt(place.Position() + Space::Up * 2.5f);
}

void CameraController::LookInFace(const Transform& runner) {
    KillTweener();
    if (!roleCamera_) return;
    faced_ = ObjectHandle(runner.Object());
    faceYaw_ = runner.Angles().Y;
    faceWay_ = {};
    isEnd_ = false;
    StayInFace(0);
}

void CameraController::ComeToFace(const Transform& runner, float yaw) {
    if (!roleCamera_) return;
    const Vector3 way = roleCamera_->Object().Transform().Position() - runner.Position();
    LookInFace(runner);
    faceYaw_ = FindFreeSide(runner.Position() + Space::Up * FaceHeight, yaw);
    faceWay_ = way;
    isEnd_ = true;
    StayInFace(0);
}

// The yaw nearest to `yaw` from which nothing hides the face. `yaw` itself when there is none.
float CameraController::FindFreeSide(const Vector3& face, float yaw) const {
    const Simulation::Frame* const frame = FightBase::PredictedFrame();
    if (frame)
        for (const float aside : {0.0f, 25.0f, -25.0f, 50.0f, -50.0f}) {
            const Vector3 way = Space::Turn(Space::Euler({0, yaw + aside, 0}), Space::Forward * EndDistance);
            if (!frame->Physics().CastLine(Lockstep::ToFixed(face), Lockstep::ToFixed(face + way),
                                           ~Simulation::ObjectLayerMask::Player))
                return yaw + aside;
        }
    return yaw;
}

void CameraController::StayInFace(float seconds) {
    constexpr float speed = 8, longestWay = 9;
    const Vector3 wanted =
        Space::Turn(Space::Euler({0, faceYaw_, 0}), {0.01f, FaceHeight, isEnd_ ? EndDistance : FaceDistance});
    const Vector3 place = faced_->Transform().Position();
    // The camera moves there from where it stands, unless it is far away or behind the runner.
    const bool isNear = faceWay_.Length() < longestWay && Vector3::Dot(faceWay_, wanted) > 0;
    faceWay_ = isNear ? wanted + (faceWay_ - wanted) * Rest(speed, seconds) : wanted;
    Transform& camera = roleCamera_->Object().Transform();
    camera.SetPosition(place + faceWay_);
    camera.LookAt(place + Space::Up * (isEnd_ ? EndMiddle : FaceMiddle));
}

void CameraController::KillTweener() {
    tweens_.StopAll(nullptr);
    faced_ = nullptr;
}

void CameraController::OnDestroyed() {
    KillTweener();
}

}  // namespace Fight
