#include "simulation/headless/CoursePlayer.h"

#include <algorithm>

#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/obstacles/fields/MatchGrid.h"
#include "simulation/rules/bots/BotRules.h"
#include "simulation/rules/characters/RoleFlags.h"

namespace Simulation {

using BotRules::OnMap;
using Lockstep::Fixed;
using Lockstep::FixedVector2;
using Lockstep::FixedVector3;
using Lockstep::Transform3D;

namespace {

// In ticks. A player who comes no nearer to the target jumps after the first number, and looks for another
// way after the second.
constexpr int Patience = 10;
constexpr int LongPatience = 40;
constexpr Fixed SameFloor = 3;      // metres; a waypoint that is higher or lower stands on another floor
constexpr int BehindBoards = 1000;  // more than there are boards
constexpr Fixed OnABoard = 1;       // metres from its middle
constexpr Fixed BeforeBoards = 9;   // metres; from there, the player runs straight at the first board
constexpr Fixed BetweenFloors = 4;
constexpr Fixed BehindBall = 5;  // metres behind its middle, so that the largest one leaves room

// Null when there is none. `condition` tells which of the entities with a T count, and `height` how far above
// or below they may be.
template <class T, class TCondition>
const Transform3D* FindNearest(const Frame& frame, const FixedVector3& position, const TCondition& condition,
                               Fixed height = 1000) {
    const Transform3D* nearest = nullptr;
    for (const auto [entity, component] : frame.Walk<T>()) {
        const auto* const transform = frame.TryGet<Transform3D>(entity);
        if (transform && condition(*component) &&
            Lockstep::FixedMath::Abs(transform->Position.Y - position.Y) < height &&
            (!nearest ||
             OnMap(transform->Position - position).Length() < OnMap(nearest->Position - position).Length()))
            nearest = transform;
    }
    return nearest;
}

}  // namespace

Input CoursePlayer::Play(const Frame& frame, int player) {
    const Role* role = nullptr;
    for (const auto [entity, candidate] : frame.Walk<Role>())
        if (candidate->PlayerRef == player && !frame.Has<Bot>(entity)) role = candidate;
    if (!role || !RoleRules::IsActive(*role)) return {};

    const Teach* const teach = frame.TryGetSingleton<Teach>();
    if (teach && teach->roleEntity == role->EntityRef &&
        teach->mainTeachData.teachType == TeachType::Camera) {
        // The player stands still while looking around.
        Input look;
        look.CameraYaw = teach->teachCameraData.targetAngleY;
        return look;
    }

    const FixedVector3 position = frame.Get<Transform3D>(role->EntityRef).Position;
    if (RoleRules::Is(*role, RoleRules::IsDied)) board_ = 0;
    const FixedVector3 target = FindTarget(frame, *role, position);
    const FixedVector2 way = OnMap(target - position);
    const Fixed distance = way.Length();
    if (target != target_ || distance < nearest_ || distance < 1) {
        target_ = target;
        nearest_ = distance;
        stuckTicks_ = 0;
    } else if (++stuckTicks_ > LongPatience) {
        // There may be another way.
        waypoint_ = {};
        stuckTicks_ = 0;
    }

    Input input;
    input.Direction = way.Normalized();
    const auto isTime = [&](Fixed& time) {
        if (time == 0 || frame.Global().gameTime < time) return false;
        time = 0;
        return true;
    };
    const bool isJumpTime = isTime(jumpTime_);
    // Held down, a button counts only once.
    wasJump_ = !wasJump_ && (isJumpTime || stuckTicks_ == Patience);
    input.Jump = wasJump_;
    input.Rush = isTime(rushTime_);
    return input;
}

FixedVector3 CoursePlayer::FindTarget(const Frame& frame, const Role& role, const FixedVector3& position) {
    const LevelType level = frame.RuntimeConfig().LevelType;
    if (level == LevelType::Integral) {
        const auto* const goods =
            FindNearest<ItemGoods>(frame, position, [](const ItemGoods& item) { return item.active; });
        if (goods) return goods->Position;
    }
    if (level == LevelType::Eliminate && frame.Count<ItemMatchGrid>() > 0) {
        if (!ItemRules::IsFruitCalled(frame)) return position;
        const auto* const cell = FindNearest<ItemMatchGrid>(
            frame, position, [](const ItemMatchGrid& grid) { return grid.dropTime == 0; }, BetweenFloors);
        return cell ? cell->Position : position;
    }
    if (level == LevelType::Oppose) {
        const auto* const ball =
            FindNearest<ItemIceBall>(frame, position, [](const ItemIceBall&) { return true; });
        const auto* const goal = FindNearest<GoalArea>(
            frame, position, [&](const GoalArea& area) { return area.id == role._teamIndex; });
        if (ball && goal) {
            const FixedVector2 shot = OnMap(goal->Position - ball->Position).Normalized();
            const FixedVector2 run = OnMap(ball->Position - position).Normalized();
            // Once behind the ball, the player runs on through it.
            const Fixed distance = FixedVector2::Dot(shot, run) > Fixed::Half ? Fixed(1) : -BehindBall;
            return ball->Position + FixedVector3(shot.X, 0, shot.Y) * distance;
        }
    }
    FollowWaypoints(frame, position);
    if (const auto* const board = FindNextBoard(frame, position)) return board->Position;
    const auto* const next = frame.TryGet<Transform3D>(next_);
    return next ? next->Position : position;
}

const Transform3D* CoursePlayer::FindNextBoard(const Frame& frame, const FixedVector3& position) {
    const auto distance = [&](const Transform3D& board) { return OnMap(board.Position - position).Length(); };
    bool isNear = false;
    for (const auto [entity, board] : frame.Walk<ItemDropBoard>()) {
        const auto* const transform = frame.TryGet<Transform3D>(entity);
        if (!transform || board->roadIndex == 0) continue;
        isNear |= distance(*transform) < BeforeBoards;
        if (distance(*transform) < OnABoard && board_ < BehindBoards) board_ = board->roadIndex;
    }
    if (!isNear) board_ = 0;
    return isNear ? FindNearest<ItemDropBoard>(
                        frame, position,
                        [&](const ItemDropBoard& board) { return board.roadIndex == board_ + 1; })
                  : nullptr;
}

void CoursePlayer::FollowWaypoints(const Frame& frame, const FixedVector3& position) {
    for (const auto [entity, waypoint] : frame.Walk<BotPaths>()) {
        if (entity == waypoint_ || !BotRules::IsInArea(frame, position, entity)) continue;
        const Fixed above = frame.Get<Transform3D>(entity).Position.Y - position.Y;
        const auto paths = frame.Heap().TryResolve(waypoint->Paths);
        if (above > SameFloor || above < -SameFloor || !paths || paths.Count() == 0) continue;
        waypoint_ = entity;
        if (board_ > 0) board_ = BehindBoards;
        // Like a person, the player sees when the ground is gone, and by which door others came through.
        const auto leadsOn = [&](const PathInfo& path, bool isKnown) {
            const auto* const next = frame.TryGet<BotPaths>(path.NextEntity);
            return !next || (!next->IsDeadPoint && (!isKnown || next->IsPathTrigger));
        };
        const bool isKnown =
            waypoint->IsWaitTrigger && std::any_of(paths.begin(), paths.end(),
                                                   [&](const PathInfo& path) { return leadsOn(path, true); });
        for (int i = 1; i < paths.Count() && !leadsOn(paths[ways_ % paths.Count()], isKnown); ++i) ++ways_;
        const PathInfo& path = paths[ways_++ % paths.Count()];
        if (path.NextEntity) next_ = path.NextEntity;
        jumpTime_ = path.NeedJump ? frame.Global().gameTime + path.DelayJump : 0;
        rushTime_ = path.NeedRush ? frame.Global().gameTime + path.DelayRush : 0;
        return;
    }
}

}  // namespace Simulation
