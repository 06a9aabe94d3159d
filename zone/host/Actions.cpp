#include <algorithm>
#include <cmath>

#include "framework/core/base/Exceptions.h"
#include "zone/data/moves/Jump.h"
#include "zone/data/records/StateHelper.h"
#include "zone/host/Zone.h"
#include "zone/messages/PlayerNotifies.schema.h"
#include "zone/messages/UnitEvents.schema.h"

// What the zone does when players send their actions.
namespace Varnis::Game3D::Host {

using Messages::SyncMode;

namespace {

void Check(std::initializer_list<float> numbers) {
    for (const float number : numbers)
        if (!std::isfinite(number)) throw InvalidDataException("An action carries what is no number.");
}

// How high above the ground a unit can get by itself: by a jump, and from there by one of its skills.
float HighestLeap(const Unit& unit) {
    const auto heightOf = [&](float zspeed, float ownGravity = 0) {
        const float gravity = ownGravity > 0 ? ownGravity : unit.Numbers.currentGravity;
        return zspeed > 0 ? zspeed * zspeed / (2 * std::max(gravity, 0.1F)) : 0;
    };
    float bySkill = 0;
    for (const SkillClock& skill : unit.Skills)
        for (const auto& action : *skill.Data()->ActionQueue)
            for (const auto& frame : *action->KeyFrames)
                if (const auto& move = frame->Move)
                    bySkill = std::max(bySkill, heightOf(move->ZSpeedSEC, move->OverrideGravity));
    return bySkill + (unit.Motion != nullptr ? heightOf(unit.Motion->JumpZSpeed) : 0);
}

}  // namespace

template <class... Actions>
bool Zone::DoOneOf(Unit& unit, const Messages::BattleAction& action) {
    const auto doOne = [&]<class Action>(const Action* one) {
        if (one != nullptr) Do(unit, *one);
        return one != nullptr;
    };
    return (doOne(dynamic_cast<const Actions*>(&action)) || ...);
}

void Zone::Act(const Text& uuid, const Messages::BattleAction& action) {
    using namespace Messages;
    const auto member = members_.find(uuid.Str());
    if (member == members_.end()) return;
    Unit& unit = *world_.Find(member->second.Unit);
    DoOneOf<UnitAxisAction, UnitUpdatePosAction, UnitFaceToAction, UnitStopMoveAction, UnitJumpAction,
            UnitSetSyncModeAction, UnitSetSubStateAction, UnitClientCustomMoveAction, UnitLaunchSkillRequest,
            UnitFocuseTargetAction, UnitGuardAction, UnitFollowTargetAction, UnitCancelBuffAction,
            UnitPickObjectAction, UnitStopPickObjectAction, UnitUseItemAction, UnitGetStatisticRequest,
            ChatAction, Ping>(unit, action);
}

// ---- Moving

void Zone::Do(Unit& unit, const Messages::UnitAxisAction& action) {
    Check({action.angle, action.distance, action.faceto});
    if (unit.IsOnGuard || !unit.IsAlive()) return;
    if (action.distance != 0) {
        combat_.BreakOff(unit, &SkillActionFlags::IsCancelableByMove);
        lives_.StopPicking(unit, "moved");
    }
    if (unit.Mode != SyncMode::ForceByServer) return;
    const bool canTurn = Misc::StateHelper::IsControllable(unit.State) || unit.Playing;
    if (canTurn) unit.Direction = action.faceto;
    if (action.distance != 0)
        unit.Stick = action.angle;
    else
        world_.Rest(unit);
}

bool Zone::IsReachable(const Unit& unit, Vector3 place) const {
    if (GroundDistance(unit.Place(), place) > unit.Reach) return false;
    Geometry::Terrain::ITerrainBlock* layer = nullptr;
    const Vector3 wanted = place;
    if (!world_.Ground->Terrain()->TryUpdatePos(place, layer) || layer == nullptr) return false;
    if (wanted.Z <= unit.Place().Z) return true;
    // A unit can be no higher above the ground than it can leap.
    const float most = HighestLeap(unit) + world_.Ground->Terrain()->StepIntercept() + 0.1F;
    return wanted.Z - layer->Upward() <= most;
}

void Zone::Do(Unit& unit, const Messages::UnitUpdatePosAction& action) {
    Check({action.pos.X, action.pos.Y, action.pos.Z, action.d});
    if (unit.Mode == SyncMode::ForceByServer || unit.IsOnGuard) return;
    if (unit.PutAt) {
        // Places that were sent before the client heard of its new place are ignored.
        if (action.pos == *unit.PutAt) unit.PutAt.reset();
        return;
    }
    if (unit.Playing && action.st == UnitActionStatus::NA) unit.Playing->IsKnown = true;
    if (unit.Playing && unit.Playing->IsKnown && Misc::StateHelper::IsControllable(action.st)) {
        // For the client, the skill is over or was broken off.
        combat_.CatchUp(unit, &SkillActionFlags::IsCancelableByMove);
        combat_.BreakOff(unit, &SkillActionFlags::IsCancelableByMove);
    }
    const bool isPlaying = unit.State == UnitActionStatus::Skill;
    if (!isPlaying && !Misc::StateHelper::IsControllable(unit.State)) return;
    if (!IsReachable(unit, action.pos)) return world_.PutAt(unit, unit.Place());
    unit.Reach -= GroundDistance(unit.Place(), action.pos);
    unit.Body->Transport(action.pos);
    unit.Direction = action.d;
    // Skills and picking end by themselves, unless the player walks away.
    using enum UnitActionStatus;
    if (isPlaying || (unit.Picking != 0 && action.st != UnitActionStatus::Move)) return;
    lives_.StopPicking(unit, "moved");
    if (action.st == Idle || action.st == UnitActionStatus::Move || action.st == Jump ||
        action.st == ClientCustom)
        unit.State = action.st;
}

void Zone::Do(Unit& unit, const Messages::UnitFaceToAction& action) {
    Check({action.Direction});
    if (unit.IsAlive()) unit.Direction = action.Direction;
}

void Zone::Do(Unit& unit, const Messages::UnitStopMoveAction&) {
    if (unit.IsAlive()) world_.Rest(unit);
}

void Zone::Do(Unit& unit, const Messages::UnitJumpAction& action) {
    Check({action.Direction, action.MoveSpeed});
    combat_.CatchUp(unit, nullptr);
    const auto jump =
        Orbel::Data::Helper::Jump::Of(unit.Motion.Get(), unit.State, unit.Body->IsInTheAir(), action.ZSpeed,
                                      action.Gravity, world_.Settings->GLOBAL_GRAVITY);
    if (!jump) return;
    lives_.StopPicking(unit, "jumped");
    auto& news = world_.Tell<Messages::UnitJumpEvent>(unit);
    news.ZSpeed = jump->ZSpeed;
    news.ZGravity = jump->Gravity;
    if (unit.Mode != SyncMode::ForceByServer) return;
    unit.State = UnitActionStatus::Jump;
    unit.Body->SetGravity(jump->Gravity);
    unit.Body->Jump(jump->ZSpeed);
}

void Zone::Do(Unit& unit, const Messages::UnitSetSyncModeAction& action) {
    if (action.Mode != SyncMode::ForceByServer && action.Mode != SyncMode::MoveByClient_PreSkillByClient)
        throw InvalidDataException("An action carries an unknown mode.");
    unit.Mode = action.Mode;
    unit.PutAt.reset();
    unit.Stick.reset();
}

void Zone::Do(Unit& unit, const Messages::UnitSetSubStateAction& action) {
    unit.SubState = action.UnitSubState;
}

void Zone::Do(Unit& unit, const Messages::UnitClientCustomMoveAction& action) {
    if (!Misc::StateHelper::IsControllable(unit.State)) return;
    unit.State = UnitActionStatus::ClientCustom;
    unit.SubState = action.SubState;
}

void Zone::Guard(Unit& unit, bool isOnGuard) {
    unit.IsOnGuard = isOnGuard;
    unit.Home = unit.Place();
    if (!isOnGuard) {
        unit.Follows = 0;
        world_.Rest(unit);
        if (unit.Mode != SyncMode::ForceByServer) world_.PutAt(unit, unit.Place());
    }
    world_.TellOnly<Messages::PlayerGuardEvent>(unit).set_guard(isOnGuard);
}

void Zone::Do(Unit& unit, const Messages::UnitGuardAction& action) {
    Guard(unit, action.guard());
}

void Zone::Do(Unit& unit, const Messages::UnitFollowTargetAction& action) {
    unit.Follows = action.targetUnitID;
    Guard(unit, action.targetUnitID != 0);
}

// ---- Fighting

void Zone::Do(Unit& unit, const Messages::UnitLaunchSkillRequest& request) {
    const std::optional<Vector3>& place = request.SpellTargetPos;
    if (place) Check({place->X, place->Y, place->Z});
    std::uint32_t target = request.TargetObjID;
    if (target == 0 && request.IsAutoFocusNearTarget()) target = unit.Numbers.currentTarget;
    const bool isLaunched = combat_.Launch(unit, request.SkillID, target, place);
    auto& answer = world_.TellOnly<Messages::UnitLaunchSkillResponse>(unit);
    answer.SetMessageID(request.MessageID());
    answer.IsLaunched = isLaunched;
}

void Zone::Do(Unit& unit, const Messages::UnitFocuseTargetAction& action) {
    const Unit* const target = world_.Find(action.targetUnitID);
    unit.Set(&Unit::Fields::currentTarget, Unit::Fields::MASK_CURRENTTARGET,
             target != nullptr ? target->Id : 0);
    world_.TellOnly<Messages::PlayerFocuseTargetEvent>(unit).targetUnitID = unit.Numbers.currentTarget;
}

void Zone::Do(Unit& unit, const Messages::UnitCancelBuffAction& action) {
    const auto buff = world_.Templates.GetBuff(action.BuffID);
    if (buff != nullptr && buff->IsCancelBySelf)
        combat_.StopBuff(unit, action.BuffID, 0, Messages::UnitStopBuffEvent::EndResult_ByClientRemoved);
}

// ---- Items

void Zone::Do(Unit& unit, const Messages::UnitPickObjectAction& action) {
    if (unit.Picking == 0 && !lives_.Pick(unit, action.PickableObjectID))
        world_.TellOnly<Messages::UnitStopPickObjectEvent>(unit).StopReason = "out of reach";
}
void Zone::Do(Unit& unit, const Messages::UnitStopPickObjectAction& action) {
    lives_.StopPicking(unit, action.reason);
}
void Zone::Do(Unit& unit, const Messages::UnitUseItemAction& action) {
    lives_.UseItem(unit, action.Index, action.Count);
}

// ---- Others

void Zone::Do(Unit& unit, const Messages::UnitGetStatisticRequest& request) {
    auto& answer = world_.TellOnly<Messages::UnitGetStatisticResponse>(unit);
    answer.SetMessageID(request.MessageID());
    if (request.RequestObjectsID == nullptr) return;
    for (const std::uint32_t id : *request.RequestObjectsID)
        if (const Unit* const other = world_.Find(id)) {
            const auto fights = MakeRef<Messages::UnitStatisticData>(other->Fights);
            fights->ObjectID = id;
            answer.Statistics->Put(id, fights);
        }
}

void Zone::Do(Unit& unit, const Messages::ChatAction& action) {
    using enum Messages::ChatMessageType;
    const auto say = [&](Messages::ChatMessageType to, std::uint32_t only) {
        auto& news = world_.Tell<Messages::ChatNotify>();
        world_.Untold.back().Only = only;
        news.To = to;
        news.Force = unit.Force;
        news.FromPlayerUUID = unit.PlayerUUID;
        news.ToPlayerUUID = action.TargetPlayerUUID;
        news.Message = action.Message;
    };
    if (action.To == PlayerToPlayer) {
        if (const Unit* const other = PlayerUnit(action.TargetPlayerUUID)) say(PlayerToPlayer, other->Id);
        say(PlayerToPlayer, unit.Id);
    } else if (action.To == PlayerToForce) {
        for (const auto& [uuid, member] : members_)
            if (const Unit* const other = FindUnit(member.Unit);
                other != nullptr && other->Force == unit.Force)
                say(PlayerToForce, other->Id);
    } else {
        // Players cannot speak for the system.
        say(PlayerToAll, 0);
    }
}

void Zone::Do(Unit& unit, const Messages::Ping& ping) {
    world_.Untold.push_back({MakeRef<Messages::Pong>(ping), unit.Id});
}

}  // namespace Varnis::Game3D::Host
