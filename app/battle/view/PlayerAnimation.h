#pragma once

#include <functional>

#include "app/battle/runtime/Services.h"
#include "app/battle/view/PlayerAnimator.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// What a figure shows outside of the race. In the animator, each number is followed by the show for men and
// the one for women.
enum class ShowType_Animat { None = 0, Lose = 1, Pass = 4, Show = 7, Win = 10 };

enum class HitDirectEnum : std::uint8_t { Forward = 1, Back = 2, Left = 3, Right = 4 };

// Animates the figure of a character as the rules move it.
class PlayerAnimation {
public:
    // `runSpeed` is in metres a second. From the upward force `hitFlyPow` on, a blow turns the figure over in
    // the air.
    PlayerAnimation(Engine::Handle<Engine::Animator> animator, ModelSexType sex, float runSpeed,
                    float hitFlyPow)
        : animatorCtrl_(std::move(animator)),
          sex_(static_cast<int>(sex)),
          runSpeed_(runSpeed),
          hitFlyPow_(hitFlyPow) {}

    // Call it once a frame. `isHeard` tells whether steps are heard.
    void Update(const Simulation::Frame& frame, Lockstep::EntityRef entity, bool isHeard, float seconds);

    // The speed of the legs, in metres a second.
    float GetMoveSpeed() const noexcept { return moveSpeed_; }
    void PlayerShowAnimat(ShowType_Animat type);
    std::function<void()> PlayAudio_Move;  // called at each step

    // ---- What happens to it

    void OnJump();
    void OnHitDown(const Engine::Vector3& force, const Engine::Vector3& point) { Force(force, point, true); }
    void OnHitUp();
    void OnHitJump() { animatorCtrl_.CrossState(AnimatState::Jump, 0.25f, 0); }
    void OnAddForce(const Engine::Vector3& force, const Engine::Vector3& point);
    void OnDie() { animatorCtrl_.CrossState(AnimatState::Walk, 0, 0); }

    void PlaySkillPush() { animatorCtrl_.CrossState(AnimatState::SkillPush, 0.05f, 0); }
    void PlaySkillPull() { animatorCtrl_.CrossState(AnimatState::SkillPull, 0.05f, 2); }
    void PlaySkillHit() { animatorCtrl_.CrossState(AnimatState::SkillHit, 0.05f, 0); }
    void PlaySkillHitOn() { animatorCtrl_.CrossState(AnimatState::SkillHitOn, 0.05f, 0); }
    void PlaySkillHitOff() { animatorCtrl_.CrossState(AnimatState::SkillHitOff, 0.05f, 0); }
    void PlaySkillHitEnd() { animatorCtrl_.CrossState(AnimatState::Walk, 0.05f, 0); }

private:
    // What the rules say of the character in this frame. Vectors are relative to the character: Z is ahead.
    struct Now {
        const Simulation::Role& Role;
        bool IsGrounded;
        bool IsInMud;
        Engine::Vector3 OwnVelocity;  // without the speed of what carries the character
        Engine::Vector3 HitVelocity;
        float Seconds;
    };

    void UpdateMove(const Now& now);
    void RockAhead(const Now& now);
    void UpdateFootAudio();
    void UpdateFoot(bool& played, float time, float from);
    void UpdateRush(const Now& now);
    void UpdateHit(const Now& now);
    void HitMove(const Now& now);
    void UpdateFly(const Now& now);
    void UpdateShow(const Now& now);
    void Force(const Engine::Vector3& worldForce, const Engine::Vector3& point, bool isHitDown);
    void CancleFly(bool isHitUp);
    bool IsFlying() const;

    PlayerAnimator animatorCtrl_;
    const int sex_;
    const float runSpeed_;
    const float hitFlyPow_;
    Lockstep::Transform3D transform3D_;
    bool isHited_ = false;
    float lastMoveSpeed_ = 0;
    float moveSpeed_ = 0;
    float ahead_ = 0;        // metres a second, in the last frame, if he was running on the ground
    float forceCd_ = 0;      // seconds until the figure can stagger again
    float hitFlyCd_ = 0;     // seconds in which the figure can still take off after a blow
    float rockCd_ = 0;       // seconds until the figure can rock ahead again
    float fallSeconds_ = 0;  // in which it has been in the air, knocked down
    ShowType_Animat showType_ = ShowType_Animat::None;
    bool leftFootAudioPlayed_ = false;
    bool rightFootAudioPlayed_ = false;
};

}  // namespace Fight
