/*
 * Chooses and changes the animation of a figure, and reports when one has ended. SetAnimStatus
 * plays a state directly or starts a routine that changes idle animations; RoleModelComponent
 * checks the animator in each update.
 */
#include "app/core/figures/CommonRoleAnim.h"

#include "platform/engine/StepRoutine.h"

namespace Quen {

void CommonRoleAnim::SetAnimStatus(RoleAnimStatus status, const std::string& name) {
    // Stopped first, or the routine would later replace the new animation with an idle one.
    mixing_.Stop();
    animator_ = Object().FindComponent<Engine::Animator>();
    if (!animator_) return;
    status_ = status;
    switch (status) {
        case RoleAnimStatus::None:
            break;
        case RoleAnimStatus::SimpleIdle:
            animator_->Play("f_idle");
            break;
        case RoleAnimStatus::MixedIdle:
            mixing_ = Routines().Start(PlayRandomAnimation());
            break;
        case RoleAnimStatus::ShowAnim:
            animator_->Play("f_Show");
            break;
        case RoleAnimStatus::SimpleAnim:
            animator_->Play(name);
            break;
    }
}

Engine::StepRoutine CommonRoleAnim::PlayRandomAnimation() {
    while (true) {
        // The wait comes first, so the present animation goes on for DelayTime before the first
        // change.
        co_yield Engine::Seconds(DelayTime);
        // Never the same one twice in a row.
        int next = lastAnimationIndex_;
        // The index starts at -1, so the first draw is taken; after a 2, another 2 is drawn again.
        while (next == lastAnimationIndex_)
            next = random_.Next(static_cast<std::int32_t>(animationStates.size()));
        lastAnimationIndex_ = next;
        if (animator_) animator_->Play(animationStates[static_cast<std::size_t>(next)]);
    }
}

void RoleModelComponent::OnUpdate() {
    if (!animator_ || !playOverCallback_ || animator_->IsFading() || !(animator_->Current().Time >= 1))
        return;
    // The callback may set another one.
    const auto action = playOverCallback_;
    // A copy is called, because setting another callback would destroy the function while it runs.
    action();
}

}  // namespace Quen
