#include "app/battle/view/RaceCamera.h"

#include "app/battle/runtime/FightBase.h"
#include "app/battle/view/CameraRig.h"
#include "app/battle/view/FightController.h"
#include "platform/lockstep/numbers/Floats.h"
#include "simulation/rules/match/FightRules.h"

namespace Fight {

using namespace Simulation;

namespace {

bool IsInProgress() {
    return FightBase::FightState() == EGameplayState::InProgress;
}

}  // namespace

void RaceCamera::Create() {
    const CameraRig rig = MakeCameraRig(course_.Object());
    Control = rig.Control;
    path_ = rig.Path;
}

void RaceCamera::CameraReturnToTarget() {
    if (!Control) return;
    Control->KillTweener();
    Control->SetRotateValue(static_cast<float>(defaultRotXZ_), 0);
    Control->ReturnCamera(0.5f);
}

void RaceCamera::CameraMove(const Engine::Transform& place, float duration) {
    if (Control) Control->SetCameraPos(place, duration);
}

void RaceCamera::ChangeCameraUpdateState(bool state) {
    if (!Control) return;
    if (state)
        Control->StartCameraUpdate();
    else
        Control->StopCameraUpdate();
}

void RaceCamera::RefreshCameraControlSetting(float value) {
    if (Control) Control->RefreshCameraControlSetting(value);
}

// ---- Before the race

void RaceCamera::PlayFreeCamera(float seconds) {
    constexpr float hasty = 2;  // a client that is late sees its runner instead
    if (!Control || !course_.Game() || IsInProgress() || seconds < hasty) return;
    Control->lockInputRot = true;
    AddFlight(*path_, *course_.PredictedFrame(), seconds);
    path_->PlayPath(0, [this] {
        if (!IsInProgress()) CameraReturnToTarget();
    });
}

void RaceCamera::StopFreeCameraImmediately() {
    if (path_) path_->StopPathImmediately();
}

void RaceCamera::LookAtPlayer(int userId) {
    if (IsInProgress()) return;
    ChangeCameraUpdateState(false);
    const Role* const role = Standings::FindRole(
        course_.VerifiedFrame(), [&](const Role& candidate) { return candidate.UUID == userId; });
    const auto view = role ? course_.entityViewUpdater.GetView(role->EntityRef) : nullptr;
    // The player may never have come onto the course.
    if (!view || !Control) return CameraReturnToTarget();
    Control->LookInFace(view->Object().Transform());
    EndBestPlayer();
    bestPlayerView_ = view->Object().GetComponent<PlayerView>();
    bestPlayerView_->ShowLightEffect();
    if (bestPlayerView_->Animation()) bestPlayerView_->Animation()->PlayerShowAnimat(ShowType_Animat::Show);
    FightBase::Inst()->Audio().PlaySpeech(SpeechType::BestPlayer);
}

void RaceCamera::StopLookAtPlayer() {
    if (IsInProgress()) return;
    ChangeCameraUpdateState(true);
    CameraReturnToTarget();
    EndBestPlayer();
}

void RaceCamera::EndBestPlayer() {
    const Engine::Handle<PlayerView> best = std::exchange(bestPlayerView_, nullptr);
    if (!best) return;
    best->HideLightEffect();
    if (best->Animation()) best->Animation()->PlayerShowAnimat(ShowType_Animat::None);
}

void RaceCamera::RefreshCameraWhenStartRace() {
    // The race may begin while the best dressed player is still shown.
    EndBestPlayer();
    StopFreeCameraImmediately();
    CameraReturnToTarget();
    ChangeCameraUpdateState(true);
    if (Control) Control->lockInputRot = false;
}

// ---- After the finish

void RaceCamera::ShowEnds() {
    const EGameplayState state = FightBase::FightState();
    if (!Control || (state != EGameplayState::InProgress && state != EGameplayState::Finished)) return;
    const Role* role = course_.LocalRole();
    if (!role || !RoleRules::Is(*role, RoleRules::IsFinished)) return;
    if (!RoleRules::Is(*role, RoleRules::IsEnable)) {
        constexpr float splash = 1;
        goneSeconds_ += static_cast<float>(course_.Object().Home().Loop().FrameSeconds());
        const Role* const best = goneSeconds_ > splash ? FindBest() : nullptr;
        if (!best) return;
        course_.SetLookPlayer(best->PlayerRef);
        role = best;
    }
    goneSeconds_ = 0;
    const auto view = course_.entityViewUpdater.GetView(role->EntityRef);
    if (!view || Control->IsInFace() || !RoleRules::Is(*role, RoleRules::IsFinished) ||
        !RoleRules::Is(*role, RoleRules::IsGrounded))
        return;
    const Engine::Transform& runner = view->Object().Transform();
    const bool walks = RoleRules::Is(*role, RoleRules::IsCheerMoving);
    Control->ComeToFace(runner, walks ? role->cheerData.rotationAxisY.ToFloat() : runner.Angles().Y);
}

// The visible runner with the best rank, or any one when none has a rank. Null when nobody is visible.
const Role* RaceCamera::FindBest() const {
    const Frame& frame = *course_.PredictedFrame();
    const Role* best = nullptr;
    int bestRank = 0;  // 0 or less for a runner without a result
    for (const auto [entity, role] : frame.Walk<Role>()) {
        if (!RoleRules::TakesPart(*role) || !RoleRules::Is(*role, RoleRules::IsEnable)) continue;
        const int rank = course_.Standings.GetPlayerRank(role->UUID);
        if (best && (rank <= 0 || (bestRank > 0 && bestRank < rank))) continue;
        best = role;
        bestRank = rank;
    }
    return best;
}

// ---- Where the watched runner is

void RaceCamera::Follow(Engine::Transform* runner) {
    if (!Control) return;
    if (runner) Control->SetRotateValue(static_cast<float>(defaultRotXZ_), 0);
    Control->SetTarget(runner);
}

void RaceCamera::TriggerCheckPoint(int index) {
    const Frame* const frame = course_.PredictedFrame();
    const Role* const role = course_.LocalRole();
    if (!role) return;
    if (index != -1) {
        const auto& points = FightRules::GetMapSetting(*frame).checkPoints;
        if (index < static_cast<int>(points.size()))
            defaultRotXZ_ = points[static_cast<std::size_t>(index)].rebirthRotation.ToInt();
        return;
    }
    const auto points = frame->Heap().Resolve(frame->fight().startPointsAll);
    if (role->startPositionIndex >= 0 && role->startPositionIndex < points.Count())
        defaultRotXZ_ = points[role->startPositionIndex].rotation.ToInt();
}

void RaceCamera::TriggerCameraPoint(int index) {
    if (index == -1 || !Control) return;
    const auto& points = FightRules::GetMapSetting(*course_.PredictedFrame()).cameraPoints;
    if (index >= static_cast<int>(points.size())) return;
    Control->SetCamera(ToVector(points[static_cast<std::size_t>(index)].position));
}

}  // namespace Fight
