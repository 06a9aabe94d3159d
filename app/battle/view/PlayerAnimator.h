#pragma once

#include "platform/engine/animation/Animator.h"

namespace Fight {

// What the animator of a battle figure is told (art/figures/battle.txt).
enum class AnimatParameter : std::int32_t {
    MoveSpeed = Engine::NameHash("MoveSpeed"),
    MoveMultiSpeed = Engine::NameHash("MoveMultiSpeed"),
    MoveType = Engine::NameHash("MoveType"),  // 0 runs, 1 is pushed while it stands, 2 wades
    ForceMoveForward = Engine::NameHash("ForceMoveForward"),
    ForceMoveRight = Engine::NameHash("ForceMoveRight"),
    IsGrounded = Engine::NameHash("IsGrounded"),
    VerticalSpeed = Engine::NameHash("VerticalSpeed"),
    IsRush = Engine::NameHash("IsRush"),
    IsHited = Engine::NameHash("IsHited"),
    ShowType = Engine::NameHash("ShowType"),
    HitDownDirect = Engine::NameHash("HitDownDirect"),  // 1 fell forward, 2 back
    IsHitRoll = Engine::NameHash("IsHitRoll"),
    HitRollDirect = Engine::NameHash("HitRollDirect"),
    HitFlyRollDirect = Engine::NameHash("HitFlyRollDirect"),
    HiMultiSpeed = Engine::NameHash("HiMultiSpeed"),
    ForceDirForward = Engine::NameHash("ForceDirForward"),
    ForceDirRight = Engine::NameHash("ForceDirRight"),
    HitVerticalSpeed = Engine::NameHash("HitVerticalSpeed"),
    IsSkillPull = Engine::NameHash("IsSkillPull"),
};

enum class AnimatState : std::int32_t {
    None = 0,
    Walk = Engine::NameHash("Walk"),
    Jump = Engine::NameHash("Jump"),
    Force = Engine::NameHash("Force"),
    HitDown = Engine::NameHash("HitDown"),
    HitUp = Engine::NameHash("HitUp"),
    HitMove = Engine::NameHash("HitMove"),
    HitFlyRoll = Engine::NameHash("HitFlyRoll"),
    HitFlyStart = Engine::NameHash("HitFlyStart"),
    RushEnd_1 = Engine::NameHash("RushEnd_1"),
    RushEnd_2 = Engine::NameHash("RushEnd_2"),
    SkillPull = Engine::NameHash("SkillPull"),
    SkillPush = Engine::NameHash("SkillPush"),
    SkillHit = Engine::NameHash("SkillHit"),
    SkillHitOn = Engine::NameHash("SkillHitOn"),
    SkillHitOff = Engine::NameHash("SkillHitOff"),
};

// The animator of a battle figure. It remembers where the last fade goes for as long as that lasts: the state
// that a fade leaves is still the current one.
class PlayerAnimator {
public:
    explicit PlayerAnimator(Engine::Handle<Engine::Animator> animator) : mAnimator_(std::move(animator)) {}

    // Once in each frame. False when the figure is gone; nothing else may be called then.
    bool MUpdate(float seconds);

    float Get(AnimatParameter parameter) const {
        return mAnimator_->Get(static_cast<std::int32_t>(parameter));
    }
    void Set(AnimatParameter parameter, float value) {
        mAnimator_->Set(static_cast<std::int32_t>(parameter), value);
    }
    // From its own value, as quickly as all of them.
    void Ease(AnimatParameter parameter, float value, float seconds);

    bool Is(AnimatState state) const noexcept { return currentState_ == state; }
    bool GoesTo(AnimatState state) const noexcept { return currentCrossState_ == state; }
    // None when it does not fade.
    AnimatState GetNextState() const { return static_cast<AnimatState>(mAnimator_->Next().Hash); }
    // How much of the state has played, up to 1; then it begins anew.
    float GetCurrentPlayLayerAnimatorTime(int layer) const;
    float GetNextStateTime() const { return mAnimator_->Next().Time; }

    void CrossState(AnimatState state, float duration, int layer);

private:
    Engine::Handle<Engine::Animator> mAnimator_;
    AnimatState currentState_ = AnimatState::None;
    AnimatState currentCrossState_ = AnimatState::None;
    float crossSeconds_ = 0;  // until that one is forgotten
};

// Towards `target`, by the share of the way that all motions of a figure make in that time.
float EaseTo(float value, float target, float seconds);

}  // namespace Fight
