#include "platform/lockstep/numbers/FixedMath.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/rules/bots/BotRules.h"
#include "simulation/rules/characters/RoleFlags.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {

using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::FixedVector2;
using Lockstep::FixedVector3;
using Lockstep::Transform3D;

namespace {

// In metres. A ball as near as this is better than any that the bot has picked.
constexpr Fixed NearBall = 5;
// In metres: how far from its target a bot begins to jump or to rush into the ball, or has arrived.
constexpr Fixed JumpDistance = 1;
constexpr Fixed RushDistance = 3;
constexpr Fixed ArrivalDistance = 1;
// How far behind the middle of a ball the bot stands before it runs into it. Without the size of one of them,
// the usual distance.
Fixed RunUpTo(const Frame& frame, EntityRef entity, EntityRef ball) {
    constexpr Fixed usual = Fixed::FromRaw(163840), into = Fixed::FromRaw(6554);  // 2.5 and 0.1
    const auto* const own = frame.TryGet<Lockstep::Collider3D>(entity);
    const auto* const other = frame.TryGet<Lockstep::Collider3D>(ball);
    if (!own || !other) return usual;
    // A large ball bulges over the bot's head.
    const Fixed reach = own->Shape.Radius + other->Shape.Radius;
    const Fixed head = own->Shape.Offset.Y + own->Shape.Height / 2 - own->Shape.Radius;
    const Fixed above = Lockstep::FixedMath::Max(other->Shape.Offset.Y - head, 0);
    return Lockstep::FixedMath::Sqrt(reach * reach - above * above) - into;
}

// The zone of a defender. None for other bots, and when the level has none for the team.
EntityRef PatrolZone(const Frame& frame, const BotRoleDynamicData& data) {
    if (data.roleData.role != BotRoleEnum::Defender) return {};
    const EntityRef zone =
        IListExtensions::SafeGet(frame.Heap().TryResolve(data.roleData.patrolZoneList), data._teamIndex);
    return frame.Has<Transform3D>(zone) ? zone : EntityRef();
}

// Runs `visit` for all balls, with their distance to the bot.
template <class TVisit>
void ForEachBall(Frame& frame, EntityRef entity, const TVisit& visit) {
    for (const auto [ballEntity, ball] : frame.Walk<ItemIceBall>())
        if (const auto* const place = frame.TryGet<Transform3D>(ballEntity))
            visit(ballEntity, *ball, BotRules::WayTo(frame, entity, place->Position).Length());
}

EntityRef RandomBall(Frame& frame, EntityRef entity) {
    int count = 0;
    ForEachBall(frame, entity, [&](EntityRef, const ItemIceBall&, Fixed) { ++count; });
    int left = count > 0 ? frame.Random().Next(0, count) : 0;
    EntityRef found;
    ForEachBall(frame, entity, [&](EntityRef ball, const ItemIceBall&, Fixed) {
        if (left-- == 0) found = ball;
    });
    return found;
}

// The nearest ball in the zone, or of all balls without a zone. Golden balls count as nearer, by what they
// are worth.
EntityRef BestBall(Frame& frame, EntityRef entity, EntityRef zone) {
    EntityRef best;
    Fixed lowest = Fixed::MaxValue;
    ForEachBall(frame, entity, [&](EntityRef ballEntity, const ItemIceBall& ball, Fixed distance) {
        if (zone && !BotRules::IsInArea(frame, frame.Get<Transform3D>(ballEntity).Position, zone)) return;
        const Fixed rank = ball.type == IceBallEnum::Gold ? distance / ball.score : distance;
        if (rank >= lowest) return;
        lowest = rank;
        best = ballEntity;
    });
    return best;
}

}  // namespace

void BotRules::IconBallAiInput(Frame& frame, EntityRef entity, Bot& bot) {
    SetAiRole(frame, entity, bot);
    FindBall(frame, entity, bot);
    FindTargetPosition(frame, entity, bot);
    if (bot.data.targetPos != DefaultVector3 && bot.curState == InputState::idle)
        ChangeState(frame, InputState::move, bot);
    SetInputByState(frame, entity, bot);
}

void BotRules::SetAiRole(Frame& frame, EntityRef entity, Bot& bot) {
    BotRoleDynamicData& data = bot.data;
    if (data._teamIndex != 0) return;
    for (const auto [settingEntity, setting] : frame.Walk<BotRoleDataSetting>()) {
        const auto roles = frame.Heap().TryResolve(setting->roleDataList);
        if (!roles || roles.Count() == 0) continue;
        frame.Heap().Free(data.roleData.patrolZoneList);
        data.roleData = roles[frame.Random().Next(0, roles.Count())];
        data.roleData.patrolZoneList = IListExtensions::Copy(frame, data.roleData.patrolZoneList);
    }
    data._teamIndex = frame.Get<Role>(entity)._teamIndex;
    for (const auto [goalEntity, goal] : frame.Walk<GoalArea>())
        if (const auto* const place = frame.TryGet<Transform3D>(goalEntity);
            place && goal->id == data._teamIndex)
            data.targetDoorTransform = *place;
    FindBall(frame, entity, bot);
    data.targetPos = DefaultVector3;
}

void BotRules::FindBall(Frame& frame, EntityRef entity, Bot& bot) {
    BotRoleDynamicData& data = bot.data;
    const EntityRef zone = PatrolZone(frame, data);
    if (zone && !IsInArea(frame, frame.Get<Transform3D>(entity).Position, zone)) {
        data.targetEntity = {};
        if (!IsInArea(frame, data.targetPos, zone)) data.targetPos = GetRandomPosInArea(frame, zone);
        return;
    }
    if (frame.Exists(data.targetEntity)) {
        ForEachBall(frame, entity, [&](EntityRef ball, const ItemIceBall&, Fixed distance) {
            if (distance < NearBall) data.targetEntity = ball;
        });
        return;
    }
    data.targetEntity = data.roleData.role == BotRoleEnum::Forward ? RandomBall(frame, entity)
                                                                   : BestBall(frame, entity, zone);
    const Fixed draw = frame.Random().Next(Fixed::Zero, Fixed::One);
    const Fixed fromRush = Fixed::One - data.roleData.rushPro;
    data.pullBallState = draw < fromRush - data.roleData.jumpPro ? InputState::move
                         : draw < fromRush                       ? InputState::jump
                                                                 : InputState::rush;
}

void BotRules::FindTargetPosition(Frame& frame, EntityRef entity, Bot& bot) {
    BotRoleDynamicData& data = bot.data;
    const auto* const place = frame.TryGet<Transform3D>(data.targetEntity);
    const EntityRef zone = PatrolZone(frame, data);
    if (zone && bot.curState == InputState::idle && !place) {
        data.targetPos = GetRandomPosInArea(frame, zone);
        return;
    }
    if (!place) {
        ChangeState(frame, InputState::idle, bot);
        data.targetEntity = {};
        // Only a defender still has somewhere to go. Others would tremble where their last way ended.
        if (!zone) data.targetPos = DefaultVector3;
        return;
    }
    const FixedVector3 ball = place->Position;
    const FixedVector3 toGoal = data.targetDoorTransform.Position - ball;
    const Fixed aside = frame.Random().Next(-Fixed::One, Fixed::One);
    const Fixed ahead = frame.Random().Next(-Fixed::One, Fixed::One);
    const Fixed angle =
        FixedVector2::Angle(OnMap(toGoal) + FixedVector2(aside, ahead), WayTo(frame, entity, ball));
    const Fixed runUp = RunUpTo(frame, entity, data.targetEntity);
    // With the goal behind it, the bot goes around the ball first: on the right, seen towards its goal, so
    // that both teams meet the same on their way. With the goal beside it, it stands further back.
    if (angle >= 135)
        data.targetPos = ball + FixedVector3::Cross(FixedVector3::Up, toGoal).Normalized() * runUp * 2;
    else
        data.targetPos = ball - toGoal.Normalized() * (angle <= 45 ? runUp : runUp * 2);
}

void BotRules::ChangeState(const Frame& frame, InputState state, Bot& bot) {
    if (bot.curState == state) return;
    bot.curState = state;
    bot.curStateStartTime = frame.Global().gameTime;
    bot.isExecuteJump = false;
}

void BotRules::SetInputByState(Frame& frame, EntityRef entity, Bot& bot) {
    Input& input = bot.BotInput;
    const FixedVector2 way = WayTo(frame, entity, bot.data.targetPos);
    const Fixed distance = way.Length();
    const bool isGrounded = RoleRules::Is(frame.Get<Role>(entity), RoleRules::IsGrounded);
    input.Rush = false;
    input.Direction = way.Normalized();
    switch (bot.curState) {
        case InputState::idle:
            input.Jump = false;
            input.Direction = {};
            bot.data.targetPos = DefaultVector3;
            break;
        case InputState::move: {
            input.Jump = false;
            const InputState attack =
                frame.Exists(bot.data.targetEntity) ? bot.data.pullBallState : InputState::move;
            if ((attack == InputState::jump && distance < JumpDistance) ||
                (attack == InputState::rush && distance < RushDistance))
                ChangeState(frame, attack, bot);
            else if (distance < ArrivalDistance)
                ChangeState(frame, InputState::idle, bot);
            break;
        }
        case InputState::jump:
            if (isGrounded && bot.isExecuteJump) {
                ChangeState(frame, InputState::move, bot);
            } else {
                input.Jump = isGrounded;
                if (!isGrounded) bot.isExecuteJump = true;
            }
            break;
        case InputState::rush:
            // The second press, in the air, is what makes it rush.
            if (isGrounded && bot.isExecuteJump) {
                ChangeState(frame, InputState::move, bot);
            } else {
                input.Jump = true;
                if (isGrounded) bot.isExecuteJump = true;
            }
            break;
    }
}

bool BotRules::IsInArea(const Frame& frame, const FixedVector3& position, EntityRef areaEntity) {
    const auto* const centre = frame.TryGet<Transform3D>(areaEntity);
    const auto* const collider = frame.TryGet<Lockstep::Collider3D>(areaEntity);
    if (!centre || !collider) return false;
    const FixedVector2 way = OnMap(position - centre->Position);
    const Lockstep::Shape3D& shape = collider->Shape;
    switch (shape.Kind) {
        case Lockstep::ShapeKind3D::Sphere:
            return way.Length() <= shape.Radius;
        case Lockstep::ShapeKind3D::Box:
            return way.X <= shape.HalfExtents.X && -way.X <= shape.HalfExtents.X &&
                   way.Y <= shape.HalfExtents.Z && -way.Y <= shape.HalfExtents.Z;
        default:
            return false;
    }
}

FixedVector3 BotRules::GetRandomPosInArea(Frame& frame, EntityRef areaEntity) {
    const FixedVector3 centre = frame.Get<Transform3D>(areaEntity).Position;
    const auto* const collider = frame.TryGet<Lockstep::Collider3D>(areaEntity);
    const Lockstep::Shape3D shape = collider ? collider->Shape : Lockstep::Shape3D();
    const bool isBox = shape.Kind == Lockstep::ShapeKind3D::Box;
    if (!isBox && shape.Kind != Lockstep::ShapeKind3D::Sphere) return centre.Horizontal();
    const Fixed width = isBox ? shape.HalfExtents.X : shape.Radius;
    const Fixed depth = isBox ? shape.HalfExtents.Z : shape.Radius;
    const Fixed x = frame.Random().Next(-width, width);
    const Fixed z = frame.Random().Next(-depth, depth);
    return centre + FixedVector3(x, 0, z);
}

}  // namespace Simulation
