#include "app/battle/runtime/InputBase.h"

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/SkillBase.h"
#include "app/core/UITag.h"
#include "app/core/Upstairs.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/Root.h"
#include "platform/engine/Application.h"
#include "simulation/model/Characters.schema.h"

namespace Fight {

using namespace Simulation;
using Lockstep::Fixed;

InputBase::InputBase() {
    const Engine::Platform platform = Engine::Application::Current().Platform();
    usePCInput = platform != Engine::Platform::IPhone && platform != Engine::Platform::Android;
    FightBase::Inst()->GameStartAction.Add<&InputBase::OnStartGame>(this);
    FightBase::Inst()->UpdateAction.Add<&InputBase::Update>(this);
}

void InputBase::PollInput(Lockstep::InputPoll& poll) {
    const bool jumped = Jump.WasDown(), usedSkill = Skill.WasDown();
    // Taken also while locked, so that a press does not wait for the end of the lock.
    const bool jumps = Jump.Take(), usesSkill = Skill.Take();
    Input input;
    input.Jump = jumps && LockJump == 0;
    input.Skill = usesSkill;
    if (lockJoystickt == 0) input.Direction = {Fixed::FromFloat(Joystickt.X), Fixed::FromFloat(Joystickt.Z)};
    input.CameraYaw = Fixed::FromFloat(CameraAngleAxisY);
    const bool isChange = jumps != jumped || usesSkill != usedSkill;
    poll.Set(input, isChange ? Lockstep::InputFlags::Press : Lockstep::InputFlags::Repeatable);
}

void InputBase::ResetLock() {
    lockCameraX = lockCameraY = lockJoystickt = LockJump = LockSkill = lockUI = 0;
}

void InputBase::OnStartGame() {
    ResetLock();
    // Forgets what was pressed before the match.
    Jump = TickButton();
    Skill = TickButton();
}

void InputBase::HearCameraStick() {
    // Released sticks do not rest exactly in the middle.
    constexpr float kRest = 0.2f;
    for (const Window::Event& event : Engine::Application::Current().Input().Arrived()) {
        const auto* const move = std::get_if<Window::StickMove>(&event);
        if (move && move->stick == Window::Stick::Right) isCameraStickAway = move->position.Length() > kRest;
    }
}

void InputBase::HearClick() {
    const Engine::Application& application = Engine::Application::Current();
    const Engine::Input& input = application.Input();
    Kui::Root* const root = Kui::Root::Find();
    if (!root || !input.WentDown(Window::Key::MouseLeft)) return;
    const auto& place = input.Pointer();
    Kui::Ref<Kui::Node> node = root->NodeAt({place.X, application.ScreenSize().Y - place.Y});
    while (node && !node.As<Kui::Button>()) node = node->Parent();
    isClickOnButton_ = static_cast<bool>(node);
}

void InputBase::Update() {
    HearCameraStick();
    HearClick();
    if (!usePCInput || FightBase::FightState() == EGameplayState::Waiting) return;
    // The keys answer the question whether to leave.
    if (Quen::Upstairs::Instance().Windows().TopWindow() == Quen::UITag::GameExit) {
        Joystickt = {};
        Jump = false;
        Skill = false;
        return;
    }
    const Engine::Input& input = Engine::Application::Current().Input();
    const Engine::Vector3 direction(input.Axis("Horizontal"), 0, input.Axis("Vertical"));
    const float length = direction.Length();
    Joystickt = length > 1e-5f ? direction / length : Engine::Vector3();
    Jump = input.IsHeld("Jump");
    const bool isOnlyClick = isClickOnButton_ && input.IsHeld(Window::Key::MouseLeft);
    Skill = input.IsHeld("Skill_0") && !isOnlyClick && FightBase::Inst()->Skill().CanSkill(SkillType::None);
}

}  // namespace Fight
