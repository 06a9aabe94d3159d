#pragma once

#include "platform/engine/animation/Animator.h"

namespace Fight {

// The parameters of a battle figure's animator (art/figures/battle.txt).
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
    Rush = Engine::NameHash("Rush"),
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

// The animator of a battle figure. During a fade, its current state is still the one that fades out. So this
// class remembers which state the last fade leads to.
class PlayerAnimator {
public:
    explicit PlayerAnimator(Engine::Handle<Engine::Animator> animator) : mAnimator_(std::move(animator)) {}

    // Call it once a frame. False when the figure is gone: then no other function may be called.
    bool MUpdate(float seconds);

    float Get(AnimatParameter parameter) const {
        return mAnimator_->Get(static_cast<std::int32_t>(parameter));
    }
    void Set(AnimatParameter parameter, float value) {
        mAnimator_->Set(static_cast<std::int32_t>(parameter), value);
    }
    // Moves a parameter towards `value`, as EaseTo does.
    void Ease(AnimatParameter parameter, float value, float seconds);

    bool Is(AnimatState state) const noexcept { return currentState_ == state; }
    bool GoesTo(AnimatState state) const noexcept { return currentCrossState_ == state; }
    // The state to which a fade leads; None without a fade.
    AnimatState GetNextState() const { return static_cast<AnimatState>(mAnimator_->Next().Hash); }
    // How much of the state has played, from 0 to 1; then it begins again.
    float GetCurrentPlayLayerAnimatorTime(int layer) const;
    float GetNextStateTime() const { return mAnimator_->Next().Time; }

    void CrossState(AnimatState state, float duration, int layer, float time = 0);

private:
    Engine::Handle<Engine::Animator> mAnimator_;
    AnimatState currentState_ = AnimatState::None;
    AnimatState currentCrossState_ = AnimatState::None;
    float crossSeconds_ = 0;  // seconds until the state of the last fade is forgotten
};

// Moves a value towards `target`, at the speed that all motions of a figure share.
float EaseTo(float value, float target, float seconds);

}  // namespace Fight
