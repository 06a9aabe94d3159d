#include "app/screens/hud/RaceControls.h"

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/InputBase.h"
#include "app/battle/runtime/SkillBase.h"
#include "app/battle/view/FightController.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/Utilities.h"
#include "client/modules/SkillModule.h"
#include "framework/uikit/nodes/Root.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Fight::FightBase;
using Kui::Vector2;
using Simulation::EGameplayState;
namespace Events = Kui::Events;

namespace {

// Null when there is no battle.
Fight::InputBase* Input() {
    FightBase* const fight = FightBase::Inst();
    return fight ? &fight->Input() : nullptr;
}

void SteerByTouch() {
    if (Fight::InputBase* const input = Input()) input->usePCInput = false;
}

// Keys, a game pad, or the mouse with its right button. The left button can also drag the controls on the
// screen, so it does not count.
bool IsOtherDeviceUsed(const Fight::InputBase& own) {
    const Engine::Input& input = Engine::Application::Current().Input();
    using Window::Key;
    return input.Axis("Horizontal") != 0 || input.Axis("Vertical") != 0 || input.IsHeld("Jump") ||
           input.IsHeld(Key::Q) || input.IsHeld(Key::E) || input.IsHeld(Key::R) ||
           input.IsHeld(Key::GameWest) || input.IsHeld(Key::MouseRight) || own.isCameraStickAway;
}

}  // namespace

RaceControls::RaceControls(Kui::Ref<Kui::Component> view)
    : view_(std::move(view)),
      stick_(view_->Child("rockingBar/touchBtn")),
      stickRest_(stick_->Position()),
      skillButton_(view_->Child("gameSkillBtn")),
      skillIconLoader_(view_->Child<Kui::Loader>("gameSkillBtn/SkillIcon/iconLoader")),
      cdIcon_(view_->Child<Kui::Loader>("gameSkillBtn/SkillIcon/cdIconLoader")) {
    const auto listen = [this]<auto Method>(const char* control, std::string_view event) {
        view_->Child(control)->On(event).Add<Method>(this);
    };
    listen.operator()<&RaceControls::OnStickBegin>("rockingTouchBtn", Events::TouchBegin);
    listen.operator()<&RaceControls::OnStickMove>("rockingTouchBtn", Events::TouchMove);
    listen.operator()<&RaceControls::OnStickEnd>("rockingTouchBtn", Events::TouchEnd);
    listen.operator()<&RaceControls::OnJumpBegin>("jumpBtn", Events::TouchBegin);
    listen.operator()<&RaceControls::OnJumpEnd>("jumpBtn", Events::TouchEnd);
    listen.operator()<&RaceControls::OnSkillClick>("gameSkillBtn", Events::TouchBegin);
    listen.operator()<&RaceControls::OnSkillEnd>("gameSkillBtn", Events::TouchEnd);
    listen.operator()<&RaceControls::OnCameraBegin>("cameraRotateBtn", Events::TouchBegin);
    listen.operator()<&RaceControls::OnCameraMove>("cameraRotateBtn", Events::TouchMove);
    listen.operator()<&RaceControls::OnCameraEnd>("cameraRotateBtn", Events::TouchEnd);
}

void RaceControls::Refresh() {
    static_cast<void>(RefreshSkill());
    Fight::FightController* const controller = FightBase::FightCtrl();
    if (controller && controller->Camera.Control)
        controller->Camera.Control->SetCameraRotateUI(cameraRotate_);
}

void RaceControls::HearDevices() {
    Fight::InputBase* const input = Input();
    if (input && !input->usePCInput && IsOtherDeviceUsed(*input)) input->usePCInput = true;
}

void RaceControls::Update() {
    // Not before the camera has taken the last of the way.
    cameraRotate_->IsDrag = isTurning_;
    if (!Input()) return;
    cdIcon_->SetAmount(FightBase::Inst()->Skill().ShareOfWait());
    TakeWaitingThumb();
    Steer();
}

void RaceControls::TakeWaitingThumb() {
    using Window::FingerPhase;
    Kui::Root& root = Kui::Root::Current();
    const Engine::Application& application = Engine::Application::Current();
    for (const Engine::Finger& finger : application.Input().Fingers()) {
        // One that has just begun may be gone already, and the root has heard of both.
        const bool isWaiting = finger.phase == FingerPhase::Moved || finger.phase == FingerPhase::Resting;
        const Kui::Vector2 place{finger.position.X, application.ScreenSize().Y - finger.position.Y};
        if (!isWaiting || root.Touches().TargetOf(finger.id) ||
            root.NodeAt(place) != view_->Child("rockingTouchBtn"))
            continue;
        root.Touches().Begin({finger.id, place});
        root.Touches().Move({finger.id, place});
    }
}

void RaceControls::Steer() {
    Fight::InputBase* const input = Input();
    if (!input || input->usePCInput) return;
    const bool isRunning = FightBase::FightState() == EGameplayState::InProgress;
    input->Joystickt = isRunning ? direct_ : Engine::Vector3();
    input->Jump = isRunning && isJump_;
    input->Skill = isRunning && isSkill_;
}

// ---- The stick

void RaceControls::OnStickBegin(const Touch& touch) {
    if (stickFinger_) return;
    stickFinger_ = touch->Touch().Finger;
    startPos_ = stick_->Position();
    SteerByTouch();
}

void RaceControls::OnStickMove(const Touch& touch) {
    if (stickFinger_ != touch->Touch().Finger) return;
    const Vector2 place = stick_->Parent()->FromScreen(touch->Touch().Place);
    const Vector2 way = place - startPos_;
    const float length = way.Length();
    stick_->SetPosition(length > lsDistance ? startPos_ + way * (lsDistance / length) : place);
    direct_ = length > 1e-5F ? Engine::Vector3(way.X / length, 0, -way.Y / length) : Engine::Vector3();
    SteerByTouch();
}

void RaceControls::OnStickEnd(const Touch& touch) {
    if (stickFinger_ != touch->Touch().Finger) return;
    stickFinger_.reset();
    stick_->SetPosition(stickRest_);
    direct_ = {};
    Steer();
}

// ---- Jump and skill. A tap can be over before the next frame, so the battle hears of it at once.

void RaceControls::OnJumpBegin(const Touch& touch) {
    if (isJump_) OnJumpEnd(touch);  // of two fingers that drum, each one jumps
    isJump_ = true;
    SteerByTouch();
    Steer();
}

void RaceControls::OnJumpEnd(const Touch&) {
    isJump_ = false;
    Steer();
}

void RaceControls::OnSkillClick(const Touch&) {
    SteerByTouch();
    Fight::InputBase* const input = Input();
    if (!input || !FightBase::Inst()->Skill().CanSkill(Simulation::SkillType::None)) return;
    isSkill_ = true;
    Steer();
}

void RaceControls::OnSkillEnd(const Touch&) {
    isSkill_ = false;
    Steer();
}

Varnis::Task<> RaceControls::RefreshSkill() {
    const auto self = shared_from_this();
    const std::int32_t id = co_await GameGlobal::Client()->SkillModule->GetTaskOnActiveSkill();
    const auto skill = id >= 1 ? Kavra::Data::GameDataManager::Instance().GetSkillById(id) : nullptr;
    skillButton_->SetVisible(static_cast<bool>(skill));
    if (skill) skillIconLoader_->SetIcon(Utilities::GetItemUrl(UITag::Common2, skill->Icon));
}

// ---- The camera

void RaceControls::OnCameraBegin(const Touch& touch) {
    cameraFingers_[touch->Touch().Finger] = view_->FromScreen(touch->Touch().Place);
    // The left button of the mouse uses the skill for players with a keyboard, and does not switch to touch.
    if (touch->Touch().Finger != Kui::Touch::Mouse) SteerByTouch();
}

void RaceControls::OnCameraMove(const Touch& touch) {
    const Vector2 place = view_->FromScreen(touch->Touch().Place);
    const Vector2 way = place - std::exchange(cameraFingers_.at(touch->Touch().Finger), place);
    isTurning_ = cameraRotate_->IsDrag = true;
    cameraRotate_->DragDelta = cameraRotate_->DragDelta + way * Vector2(0.02F, -0.02F);
}

void RaceControls::OnCameraEnd(const Touch& touch) {
    cameraFingers_.erase(touch->Touch().Finger);
    isTurning_ = false;
}

}  // namespace Quen
