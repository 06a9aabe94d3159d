/*
 * Plays a skill of the own player ahead of the server by moving and turning him through his Pre
 * methods. The launch fixes the target, key frames start dashes towards it, and each PlayAction
 * applies the stick and the turning. controlMoveTo only stores where the stick leads, and the next
 * PlayAction walks there. When an action or the skill ends, the dash ends too.
 */
#include "zone/replica/player/PreSkillByClient.h"

#include <cmath>

#include "base/geometry/VectorHelper.h"
#include "zone/data/moves/MoveHelper.h"
#include "zone/messages/UnitEvents.schema.h"
#include "zone/replica/player/LayerPlayer.h"

namespace Varnis::Game3D::Slave::Layer {

namespace {

// NaN needs its own test, as it never equals 0. Both values mean a turn without delay.
bool TurnsAtOnce(const UnitActionData& action) {
    return action.TurnSpeedSEC == 0 || std::isnan(action.TurnSpeedSEC);
}

}  // namespace

PreSkillByClient::PreSkillByClient(LayerPlayer& player, const Ref<SkillState>& state)
    : UnitSkillAction(state), player_(player) {}

// The player is dropped as his own target, since he can neither turn towards himself nor dash up
// to himself.
void PreSkillByClient::onLaunch(const Ref<UnitLaunchSkillEvent>& e) {
    target_ = player_.Parent().GetUnit(e->target_object_id);
    if (target_.Get() == &player_) target_ = nullptr;
    if (e->spell_target_pos) player_.PreFaceTo(*e->spell_target_pos);
    UnitSkillAction::onLaunch(e);
}

std::int32_t PreSkillByClient::FirstActionIndex() const {
    return SkillData().IsSingleAction ? ActionStepIndex() : 0;
}

void PreSkillByClient::EndAction() {
    player_.StopDash();
}

// Turns once at the start. For a launch that only focuses a near target this is the only turn,
// because PlayAction follows the target just with IsFaceToTarget.
void PreSkillByClient::BeginAction(const UnitActionData& action) {
    const bool looks = Flags().IsFaceToTarget || LaunchEvent()->IsAutoFocusNearTarget();
    if (looks && target_ && TurnsAtOnce(action)) player_.PreFaceTo(target_->Position());
}

// A place given at the launch goes before the unit, so the player keeps looking there even if the
// target moves.
std::optional<Vector2> PreSkillByClient::TargetPos() const {
    if (LaunchEvent()->spell_target_pos) return *LaunchEvent()->spell_target_pos;
    if (target_) return target_->Position();
    return std::nullopt;
}

void PreSkillByClient::PlayAction(const UnitActionData& action, std::int32_t intervalMS) {
    if (action.IsMoveToTarget || action.IsJumpToTarget || !player_.IsClientControlMove()) return;
    if (player_.CurrentDash() != nullptr) player_.CurrentDash()->SetNoneTouch(Flags().IsNoneTouch);
    // Once the skill no longer allows steering, the stored place is forgotten, so it does not come
    // back to life when a later frame allows it again.
    if (!Flags().IsControlMoveable) moveTo_.reset();
    if (moveTo_) player_.PreMoveTo(*moveTo_, player_.MoveSpeedSEC(), intervalMS);
    if (action.BodyBlockOnAttackRange) player_.PreElasticOtherObjects();
    const std::optional<Vector2> target = Flags().IsFaceToTarget ? TargetPos() : std::nullopt;
    if (!target) return;
    if (TurnsAtOnce(action)) {
        player_.PreFaceTo(*target);
    } else {
        player_.PreTurnTo(*target, action.TurnSpeedSEC, intervalMS);
    }
}

void PreSkillByClient::doKeyFrame(const UnitActionData_KeyFrame& frame) {
    UnitSkillAction::doKeyFrame(frame);
    if (frame.Move && player_.IsClientControlMove())
        player_.PreSkillMove(frame.Move).SetMoveTarget(target_, SkillData().AttackBodyTouchRange);
}

// Clearing the place first makes a released or centred stick stop the player. The new place is as
// far as he gets in the full time of the skill: at a speed of 5 per second and 2000 ms it lies 10
// ahead.
void PreSkillByClient::controlMoveTo(const UnitAxisAction* axis) {
    moveTo_.reset();
    if (axis == nullptr) return;
    if (axis->distance != 0) {
        if (Flags().IsCancelableByMove) Finish();
        // A place farther away than the player can get until the skill ends.
        Vector2 ahead = player_.Position();
        const float most =
            Orbel::Data::Helper::MoveHelper::GetDistance(TotalTimeMS(), player_.MoveSpeedSEC());
        Geometry::VectorHelper::MovePolar(ahead, axis->angle, most);
        if (Flags().IsControlMoveable) moveTo_ = ahead;
    }
    if (Flags().IsControlFaceable) player_.PreFaceTo(axis->faceto);
    // Stored even if the skill does not allow turning now, so that onStop can make the player look
    // there afterwards.
    faceTo_ = axis->faceto;
}

void PreSkillByClient::onStop() {
    player_.StopDash();
    UnitSkillAction::onStop();
    if (faceTo_) player_.PreFaceTo(*faceTo_);
}

}  // namespace Varnis::Game3D::Slave::Layer
