#include "simulation/model/frame/ObstacleHooks.h"
#include "simulation/rules/characters/CharacterParts.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/FightRules.h"
#include "simulation/rules/match/GTaskRules.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {
namespace {

using Lockstep::Fixed;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector3;

FixedQuaternion Yaw(Fixed degrees) {
    return FixedQuaternion::AngleAxis(degrees, FixedVector3::Up);
}

// -1 when there is none.
template <class T>
int FindName(const std::vector<T>& places, std::string_view name) {
    return IListExtensions::FindIndex(places, [&](const T& place) { return place.name == name; });
}

}  // namespace

void RoleRules::Teleport(Frame& frame, Role& role, Lockstep::EntityRef entity, int tStartPositionIndex,
                         const FixedVector3& position, const FixedQuaternion& rotation) {
    role.EntityRef = entity;
    role.nowCameraPointIndex = -1;
    role.nowCheckPointIndex = -1;
    InitCheckPoint(frame, role);
    TransformOf(frame, role) = {position, rotation};
    role.lastPosition = position;
    role.jumpData.doubleJump = true;
    RushCancelPre(frame, role, false);
    role.mass = BodyOf(frame, role).Mass();
    frame.Obstacles.Ground.Forget(role);
    role.startPositionIndex = tStartPositionIndex;
}

void RoleRules::StartRace(Role& role) {
    Set(role, HasStarted, true);
}

// --- Death ---

void RoleRules::Die(Frame& frame, Role& role) {
    if (Is(role, IsDied)) return;
    Set(role, IsDied, true);
    HitCancel(frame, role);
    CancelSkillHit(frame, role, true);
    RushCancelPre(frame, role, true);
    frame.Obstacles.Ground.Forget(role);
    role.ground.entityRef = {};
    BodyOf(frame, role).Velocity = {};
    ClearMove(frame, role);
    role.ground.groundVelocity = {};
    frame.Events.DieEvent(role);
    const RoleConfig& config = ConfigOf(frame, role);
    role._dieTime = config.dieTime;
    role._rebirthWaitTime = config.rebirthTime;
    TaskRoleDie(frame, role);
    SendSpeechEvent(frame, role, SpeechType::EnterWater);
    if (Fight* const fight = frame.TryGetSingleton<Fight>())
        FightRules::CheckPlayerFinish_Eliminate(frame, *fight, role.EntityRef);
    SetEnable(frame, role, false);
}

void RoleRules::UpdateDie(Frame& frame, Role& role) {
    if (role._dieTime > 0) {
        role._dieTime -= frame.DeltaTime();
        if (role._dieTime <= 0) {
            role._dieTime = 0;
            Set(role, IsDied, false);
        }
    }
    if (role._rebirthWaitTime > 0) {
        role._rebirthWaitTime -= frame.DeltaTime();
        if (role._rebirthWaitTime <= 0) {
            role._rebirthWaitTime = 0;
            Rebirth(frame, role);
        }
    }
}

void RoleRules::Rebirth(Frame& frame, Role& role) {
    Lockstep::Transform3D& transform = TransformOf(frame, role);
    if (role.nowCheckPointIndex >= 0) {
        const RoleCheckPoint point = frame.Heap().Resolve(role.roleCheckPoints)[role.nowCheckPointIndex];
        transform = {point.rebirthPosition, point.rebirthRotation};
        transform.Position.X += frame.Random().NextInclusive(-point.halfX, point.halfX);
        transform.Position.Z += frame.Random().NextInclusive(-point.halfZ, point.halfZ);
    } else if (const Fight* const fight = frame.TryGetSingleton<Fight>()) {
        // A character without a start point comes back where it died.
        const auto points = frame.Heap().TryResolve(fight->startPointsAll);
        if (points && role.startPositionIndex >= 0 && role.startPositionIndex < points.Count()) {
            const StartPointData& point = points[role.startPositionIndex];
            transform = {point.position, Yaw(point.rotation)};
        }
    }
    role.lastPosition = transform.Position;
    SetEnable(frame, role, true);
    SetIsGround(frame, role, -1);
    frame.Events.MatchDataNotice(role.UUID, MatchDataNoticeType::Rebirth, 1);
    frame.Events.RebirthEvent(role.PlayerRef);
}

// --- Areas ---

void RoleRules::InitCheckPoint(Frame& frame, Role& role) {
    const auto points = IListExtensions::Renew(frame, role.roleCheckPoints, 8);
    for (const CheckPoint& point : FightRules::GetMapSetting(frame).checkPoints) {
        RoleCheckPoint own;
        own.id = points.Count();
        own.level = point.level;
        own.halfX = point.halfX;
        own.halfZ = point.halfZ;
        own.rebirthPosition = point.rebirthPosition;
        own.rebirthRotation = Yaw(point.rebirthRotation);
        points.Add(own);
    }
}

void RoleRules::TriggerCheckPoint(Frame& frame, Role& role, std::string_view checkName) {
    const auto points = frame.Heap().Resolve(role.roleCheckPoints);
    const int index = std::max(FindName(FightRules::GetMapSetting(frame).checkPoints, checkName), 0);
    if (index >= points.Count()) return;
    RoleCheckPoint& point = points[index];
    if (point.awake && role.nowCheckPointIndex >= 0 && point.level < points[role.nowCheckPointIndex].level)
        return;
    point.awake = true;
    SetNowCheckPointIndex(frame, role, index);
}

void RoleRules::SetNowCheckPointIndex(Frame& frame, Role& role, int index) {
    role.nowCheckPointIndex = index;
    frame.Events.TriggerCheckPoint(role);
}

void RoleRules::TriggerCameraPoint(Frame& frame, Role& role, std::string_view checkName) {
    const int index = FindName(FightRules::GetMapSetting(frame).cameraPoints, checkName);
    if (index < 0) return;
    role.nowCameraPointIndex = index;
    frame.Events.TriggerCameraPoint(role);
}

void RoleRules::TriggerFinishArea(Frame& frame, Role& role, std::string_view endName) {
    MoveToCheer(frame, role, endName);
    if (Fight* const fight = frame.TryGetSingleton<Fight>())
        FightRules::CheckPlayerFinish_Speed(frame, *fight, role.EntityRef);
}

void RoleRules::MoveToCheer(Frame& frame, Role& role, std::string_view endName) {
    if (Is(role, IsFinished)) return;
    const std::vector<MapEndGrounp>& groups = FightRules::GetMapSetting(frame).endGrounps;
    if (groups.empty()) return MoveToCheerFinish(frame, role);
    const int group = std::max(FindName(groups, endName), 0);
    const std::vector<MapPoint>& places = groups[group].cheerPoints;
    const Fight* const fight = frame.TryGetSingleton<Fight>();
    const auto ends =
        frame.Heap().TryResolve(fight ? fight->endGrounpDatas : decltype(fight->endGrounpDatas){});
    if (places.empty() || !ends || group >= ends.Count()) return;
    const auto seats = frame.Heap().TryResolve(ends[group].playerRefs);
    if (!seats || seats.Count() == 0) return;
    const int seat = std::max(seats.IndexOf(-1), 0);
    if (seat >= static_cast<int>(places.size())) return;
    seats[seat] = role.PlayerRef;
    Set(role, IsCheerMoving, true);
    SetMoveToTarget(frame, role, places[seat].position);
    role.cheerData.rotationAxisY = places[seat].rotation;
}

void RoleRules::MoveToCheerFinish(Frame& frame, Role& role) {
    role.moveDirect = {};
    TransformOf(frame, role).Rotation = Yaw(role.cheerData.rotationAxisY);
    Set(role, IsCheerMoving, false);
}

void RoleRules::FinishRace(Frame& frame, Role& role, bool isWin) {
    if (Is(role, IsFinished) || (!Is(role, HasStarted) && frame.RuntimeConfig().isNormal)) return;
    // A character that is out stays out, also in predicted frames.
    role._rebirthWaitTime = 0;
    if (frame.IsPredicted()) return;
    Set(role, IsWin, isWin);
    TaskResult(frame, role, isWin);
    SendSpeechEvent(frame, role, isWin ? SpeechType::RaceWin : SpeechType::RaceFail);
    const Fixed distance = role._walkDistance * frame.DeltaTime();
    if (isWin)
        frame.Events.PlayerSuccess(role.UUID, distance);
    else
        frame.Events.PlayerFail(role.UUID, distance);
    TaskRaceTime(frame, role);
    Set(role, IsFinished, true);
}

Fixed RoleRules::GetDisSqrFromFinish(const Frame& frame, const Role& role) {
    const std::vector<MapEndGrounp>& groups = FightRules::GetMapSetting(frame).endGrounps;
    if (groups.empty()) return 0;
    const FixedVector3 position = TransformOf(frame, role).Position;
    Fixed nearest = Fixed::MaxValue;
    for (const MapEndGrounp& group : groups)
        nearest = std::min(nearest, (group.finishPoint - position).SqrLength());
    return nearest;
}

}  // namespace Simulation
