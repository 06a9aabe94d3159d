#include "app/battle/view/PlayerAnimation.h"

#include <algorithm>
#include <cmath>

#include "base/geometry/MathHelper.h"
#include "base/geometry/numbers/Trigonometry.h"
#include "platform/lockstep/numbers/Floats.h"
#include "simulation/rules/characters/RoleFlags.h"

namespace Fight {

using namespace Simulation;
using Engine::Vector3;
using enum AnimatParameter;

namespace {

// Values of HitDownDirect and HitFlyRollDirect.
constexpr float FellForward = 1, FellBack = 2;
// Seconds for which a blow lets a figure take off.
constexpr float TakeOffSeconds = 1;
// The square of a force to the back or the left that makes a figure stagger in full. Any force ahead or to
// the right does.
constexpr float FullStaggerSquared = 1e7f;
// How far a figure that does not walk is pushed along, for each metre a second; 1 is in full.
constexpr float PushOfStanding = 0.4f, PushOfStruck = 0.2f;

Vector3 ToLocal(const Lockstep::Transform3D& place, const Lockstep::FixedVector3& way) {
    return ToVector(place.Rotation.Inverse() * way);
}

}  // namespace

void PlayerAnimation::Update(const Frame& frame, Lockstep::EntityRef entity, bool isHeard, float seconds) {
    const Role* const role = frame.TryGet<Role>(entity);
    if (!role || !animatorCtrl_.MUpdate(seconds)) return;
    transform3D_ = frame.Get<Lockstep::Transform3D>(entity);
    isHited_ = RoleRules::Is(*role, RoleRules::IsHited);
    const Now now{*role,
                  RoleRules::Is(*role, RoleRules::IsGrounded),
                  frame.Exists(role->mudData.entity),
                  ToLocal(transform3D_, role->finalVelocity - role->extraVelocity),
                  isHited_ ? ToLocal(transform3D_, role->hitData.velocity) : Vector3(),
                  seconds};
    UpdateMove(now);
    if (isHeard) UpdateFootAudio();
    UpdateRush(now);
    UpdateHit(now);
    forceCd_ = std::max(forceCd_ - seconds, 0.0f);
    hitFlyCd_ = std::max(hitFlyCd_ - seconds, 0.0f);
    rockCd_ = std::max(rockCd_ - seconds, 0.0f);
    fallSeconds_ = isHited_ && !now.IsGrounded ? fallSeconds_ + seconds : 0;
    UpdateFly(now);
    UpdateShow(now);
    animatorCtrl_.Set(IsSkillPull, frame.Exists(role->skill.pull.skillTarget));
}

// ---- Legs

void PlayerAnimation::UpdateMove(const Now& now) {
    animatorCtrl_.Set(IsGrounded, now.IsGrounded);
    animatorCtrl_.Set(VerticalSpeed, now.Role.finalVelocity.Y.ToFloat());
    if (!now.IsGrounded) {
        ahead_ = 0;
        return;
    }

    constexpr float slowest = 0.2f;
    const bool steers = !(now.Role.moveDirect == Lockstep::FixedVector3());
    if (!steers) RockAhead(now);
    ahead_ = steers ? now.OwnVelocity.Z : 0;
    lastMoveSpeed_ = EaseTo(lastMoveSpeed_, steers ? now.Role.moveSpeed.ToFloat() : 0, now.Seconds);
    float speed = lastMoveSpeed_ < slowest ? 0 : std::min(lastMoveSpeed_, runSpeed_);
    if (speed == 0) {
        animatorCtrl_.Set(MoveType, 1);
        animatorCtrl_.Ease(ForceMoveForward, now.OwnVelocity.Z * PushOfStanding, now.Seconds);
        animatorCtrl_.Ease(ForceMoveRight, now.OwnVelocity.X * PushOfStanding, now.Seconds);
    } else {
        animatorCtrl_.Set(MoveType, now.IsInMud ? 2 : 0);
    }
    if (steers) speed += now.Role.accelerationBandsData.speed.ToFloat();
    const float times = speed > runSpeed_ ? (speed - runSpeed_) / 10 + 1 : 1;
    animatorCtrl_.Set(MoveSpeed, speed);
    animatorCtrl_.Set(MoveMultiSpeed, times);
    moveSpeed_ = speed * times;
}

// The rules halt whoever stops from a run at once.
void PlayerAnimation::RockAhead(const Now& now) {
    constexpr float run = 5;  // metres a second
    if (lastMoveSpeed_ < run || ahead_ < run || rockCd_ > 0 || isHited_ || animatorCtrl_.Get(IsRush) != 0 ||
        RoleRules::Is(now.Role, RoleRules::IsFinished))
        return;
    rockCd_ = 0.5f;
    animatorCtrl_.Set(ForceDirForward, -1);
    animatorCtrl_.Set(ForceDirRight, 0);
    animatorCtrl_.CrossState(AnimatState::Force, 0.05f, 1);
}

void PlayerAnimation::UpdateFootAudio() {
    const auto makesSteps = [&] {
        if (animatorCtrl_.Get(MoveType) != 1) return moveSpeed_ > 0;
        const float forward = animatorCtrl_.Get(ForceMoveForward), right = animatorCtrl_.Get(ForceMoveRight);
        return forward * forward + right * right >= 0.01f;
    };
    float time = -1;
    if (animatorCtrl_.Is(AnimatState::Walk)) {
        if (makesSteps()) time = animatorCtrl_.GetCurrentPlayLayerAnimatorTime(0);
    } else if (animatorCtrl_.GetNextState() == AnimatState::Walk) {
        time = animatorCtrl_.GetNextStateTime();
    }
    UpdateFoot(leftFootAudioPlayed_, time, 0.1f);
    UpdateFoot(rightFootAudioPlayed_, time, 0.6f);
}

void PlayerAnimation::UpdateFoot(bool& played, float time, float from) {
    const bool isDown = time > from && time < from + 0.1f;
    if (isDown && !played && PlayAudio_Move) PlayAudio_Move();
    played = isDown;
}

void PlayerAnimation::UpdateRush(const Now& now) {
    const bool isRush =
        RoleRules::Is(now.Role, RoleRules::IsRushed) || now.Role.roleAnimatState == RoleAnimatState::Pipeline;
    animatorCtrl_.Set(IsRush, isRush);
    const auto ends = [&](AnimatState state) {
        return animatorCtrl_.Is(state) || animatorCtrl_.GoesTo(state);
    };
    if (!isRush || now.Role.rushData._cancelTime == 0 || ends(AnimatState::RushEnd_1) ||
        ends(AnimatState::RushEnd_2))
        return;
    animatorCtrl_.CrossState(
        now.Role.rushData._rushTime > 0 ? AnimatState::RushEnd_1 : AnimatState::RushEnd_2, 0.1f, 0);
}

void PlayerAnimation::OnJump() {
    if (animatorCtrl_.MUpdate(0) && animatorCtrl_.Get(IsRush) == 0 &&
        !animatorCtrl_.GoesTo(AnimatState::Jump))
        animatorCtrl_.CrossState(AnimatState::Jump, 0.05f, 0);
}

// ---- Blows

void PlayerAnimation::UpdateHit(const Now& now) {
    animatorCtrl_.Set(IsHited, isHited_);
    if (!isHited_) return;
    HitMove(now);
    if (!now.IsGrounded && animatorCtrl_.Is(AnimatState::HitUp) && animatorCtrl_.GoesTo(AnimatState::HitUp))
        animatorCtrl_.CrossState(AnimatState::Jump, 0, 0);
}

void PlayerAnimation::HitMove(const Now& now) {
    animatorCtrl_.Ease(HitVerticalSpeed, now.HitVelocity.Y, now.Seconds);
    animatorCtrl_.Set(ForceMoveForward, now.OwnVelocity.Z * PushOfStruck);
    animatorCtrl_.Set(ForceMoveRight, now.OwnVelocity.X * PushOfStruck);
    HitDirectEnum direct = HitDirectEnum::Forward;
    const float speed = std::hypot(now.HitVelocity.X, now.HitVelocity.Z);
    float times = animatorCtrl_.Get(HiMultiSpeed);
    bool rolls = false;
    if (speed > 0) {
        // The direction of the blow: degrees to the right of where the figure looks.
        const float angle = Varnis::Geometry::MathHelper::ToDegrees(
            static_cast<float>(Varnis::Trigonometry::Atan2(now.HitVelocity.X, now.HitVelocity.Z)));
        if (std::abs(angle) > 45 && std::abs(angle) < 135) direct = HitDirectEnum::Left;
        const float sign = angle < -45 || angle >= 135 ? -1.0f : 1.0f;
        // Metres a second from which on the figure rolls. Less is enough when it is hit again and again.
        const float least = animatorCtrl_.Is(AnimatState::HitMove) ? 30 : 15;
        rolls = speed > least || (now.Role.hitData.mutilHitTime > 0 && speed > 2);
        times = rolls ? std::clamp(speed * 0.2f, 0.1f, 1.0f) * sign : sign;
    }
    animatorCtrl_.Set(IsHitRoll, rolls);
    animatorCtrl_.Set(HiMultiSpeed, times);
    animatorCtrl_.Set(HitRollDirect, static_cast<float>(direct));
}

void PlayerAnimation::OnAddForce(const Vector3& force, const Vector3& point) {
    if (forceCd_ > 0) return;
    forceCd_ = 0.5f;
    Force(force, point, false);
}

void PlayerAnimation::Force(const Vector3& worldForce, const Vector3& point, bool isHitDown) {
    if (!animatorCtrl_.MUpdate(0)) return;
    const Vector3 force =
        Engine::Space::Turn(Engine::Quaternion::Conjugate(ToQuaternion(transform3D_.Rotation)), worldForce);
    const float height = point.Y - transform3D_.Position.Y.ToFloat();
    constexpr float hips = 0.45f, head = 1;
    // Whoever slides stays on his belly.
    const bool isSliding = animatorCtrl_.Is(AnimatState::Rush);
    if (isHitDown && (isSliding || force.X != 0 || force.Z != 0))
        animatorCtrl_.Set(HitDownDirect, force.Z > 0 || isSliding ? FellForward : FellBack);
    if ((isHitDown || isHited_) && force.Y > hitFlyPow_) {
        // A blow against the legs turns the figure over the other way.
        const bool fellForward = animatorCtrl_.Get(HitDownDirect) == FellForward;
        if (height > head) animatorCtrl_.Set(HitFlyRollDirect, fellForward ? FellForward : FellBack);
        if (height < hips) animatorCtrl_.Set(HitFlyRollDirect, fellForward ? FellBack : FellForward);
        hitFlyCd_ = TakeOffSeconds;
    } else if (IsFlying()) {
        hitFlyCd_ = TakeOffSeconds;
    } else if (isHitDown) {
        const bool liesAlready = isSliding || animatorCtrl_.GoesTo(AnimatState::HitUp);
        animatorCtrl_.CrossState(liesAlready ? AnimatState::HitMove : AnimatState::HitDown, 0.05f, 0);
    } else if (height >= hips) {
        const auto share = [](float part) { return part > 0 ? 1 : -part * part / FullStaggerSquared; };
        animatorCtrl_.Set(ForceDirForward, share(force.Z));
        animatorCtrl_.Set(ForceDirRight, share(force.X));
        animatorCtrl_.CrossState(AnimatState::Force, 0.1f, 1);
    }
}

// ---- Through the air

bool PlayerAnimation::IsFlying() const {
    return animatorCtrl_.Is(AnimatState::HitFlyRoll) || animatorCtrl_.Is(AnimatState::HitFlyStart) ||
           animatorCtrl_.GetNextState() == AnimatState::HitFlyRoll ||
           animatorCtrl_.GoesTo(AnimatState::HitFlyStart);
}

void PlayerAnimation::UpdateFly(const Now& now) {
    if (IsFlying()) {
        if (now.IsGrounded) CancleFly(false);
    } else if (!now.IsGrounded && hitFlyCd_ > 0) {
        animatorCtrl_.CrossState(AnimatState::HitFlyStart, 0.1f, 0);
    } else if (constexpr float hop = 0.2f; fallSeconds_ > hop) {
        // Whoever is knocked over an edge turns over as he falls, from how he lies.
        const float fell = animatorCtrl_.Get(HitDownDirect);
        animatorCtrl_.Set(HitFlyRollDirect, fell);
        animatorCtrl_.CrossState(AnimatState::HitFlyRoll, 0.25f, 0, fell == FellBack ? 0.5f : 0);
    }
}

void PlayerAnimation::OnHitUp() {
    if (!animatorCtrl_.MUpdate(0)) return;
    if (IsFlying())
        CancleFly(true);
    else
        animatorCtrl_.CrossState(AnimatState::HitUp, 0.1f, 0);
}

void PlayerAnimation::CancleFly(bool isHitUp) {
    if (!isHitUp && (animatorCtrl_.GoesTo(AnimatState::HitMove) || animatorCtrl_.GoesTo(AnimatState::HitUp)))
        return;
    if (!IsFlying()) return;
    if (animatorCtrl_.Is(AnimatState::HitFlyRoll)) {
        // How much of its roll is over, from 0 to 1, tells whether the figure lands on its face.
        const float turned = animatorCtrl_.GetCurrentPlayLayerAnimatorTime(0);
        const bool landsOnFace = animatorCtrl_.Get(HitDownDirect) == FellBack
                                     ? turned > 0.74f || turned <= 0.24f
                                     : turned > 0.8f || turned < 0.17f;
        if (landsOnFace) animatorCtrl_.Set(HitDownDirect, FellForward);
    } else {
        animatorCtrl_.Set(HitDownDirect, animatorCtrl_.Get(HitFlyRollDirect));
    }
    animatorCtrl_.CrossState(isHitUp ? AnimatState::HitUp : AnimatState::HitMove, 0.1f, 0);
}

// ---- Shows

void PlayerAnimation::UpdateShow(const Now& now) {
    if (RoleRules::Is(now.Role, RoleRules::IsFinished)) {
        if (!RoleRules::Is(now.Role, RoleRules::IsWin))
            showType_ = ShowType_Animat::Lose;
        else if (!RoleRules::Is(now.Role, RoleRules::IsCheerMoving))
            showType_ = ShowType_Animat::Win;
    }
    PlayerShowAnimat(showType_);
}

void PlayerAnimation::PlayerShowAnimat(ShowType_Animat type) {
    showType_ = type;
    if (animatorCtrl_.MUpdate(0))
        animatorCtrl_.Set(
            ShowType, type == ShowType_Animat::None ? 0 : static_cast<float>(static_cast<int>(type) + sex_));
}

}  // namespace Fight
