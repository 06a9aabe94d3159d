/*
 * Moves the player along a direction that is fixed at the start, until the time is up or the
 * target is within reach. Each Update turns, checks the target, moves and only then accelerates,
 * so a new speed counts from the next call.
 */
#include "zone/replica/player/SkillDash.h"

#include <utility>

#include "zone/data/moves/MoveHelper.h"
#include "zone/replica/player/LayerPlayer.h"

namespace Varnis::Game3D::Slave::Layer {

namespace MoveHelper = Orbel::Data::Helper::MoveHelper;

// The direction is relative to where the player looks: 1.0 with an offset of 0.5 gives 1.5. It
// must be read before PreFaceTo changes it.
SkillDash::SkillDash(LayerPlayer& owner, Ref<StartMove> move)
    : owner_(owner),
      move_(std::move(move)),
      direction_(owner.Direction() + move_->Direction),
      startPos_(owner.Position()),
      speedSEC_(move_->SpeedSEC),
      time_(move_->KeepTimeMS) {
    if (move_->Direction != 0) owner.PreFaceTo(direction_);
    owner.StartFly(move_->ZSpeedSEC, move_->OverrideGravity);
}

void SkillDash::SetMoveTarget(Ref<LayerUnit> target, float keepRange) {
    target_ = std::move(target);
    keepRange_ = keepRange;
}

bool SkillDash::Update(std::int32_t intervalMS) {
    if (move_->RotateSpeedSEC != 0)
        owner_.PreTurn(MoveHelper::GetDistance(intervalMS, move_->RotateSpeedSEC));
    if (target_ && keepRange_ > 0) {
        // Includes the coming step, so the dash ends before it would run into the target. With a
        // range of 1, a step of 0.5 and radii of 0.5 each, it ends at 2.5 between the centres.
        const float reach = keepRange_ + MoveHelper::GetDistance(intervalMS, speedSEC_) +
                            owner_.BodyBlockSize() + target_->BodyBlockSize();
        if (Vector3::DistanceSquared(owner_.Position(), target_->Position()) <= reach * reach) {
            time_.End();
            return true;
        }
    }
    // PreJumpTo does not test units, so any of these three lets the dash pass through them.
    if (move_->HasFly() || move_->IsNoneTouch || isNoneTouch_) {
        owner_.PreJumpTo(direction_, speedSEC_, intervalMS);
    } else {
        owner_.PreMoveTo(direction_, speedSEC_, intervalMS);
    }
    MoveHelper::Accelerate(intervalMS, speedSEC_, move_->SpeedAdd, move_->SpeedAcc);
    totalDistance_ = Vector3::Distance(startPos_, owner_.Position());
    return time_.Update(intervalMS);
}

}  // namespace Varnis::Game3D::Slave::Layer
