#include "platform/lockstep/numbers/FixedMath.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/rules/bots/BotRules.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {

using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::FixedVector3;

namespace {

constexpr Fixed ShortestDistance = Fixed::FromRaw(655);
// Added to the weight of a way that others have taken already, where bots wait for that.
constexpr Fixed TriggeredWeight = 10000;
// How far bots keep away from the edge of an area, as a share of its half width: just under 0.2.
constexpr Fixed Margin = Fixed::FromRaw(13107);

bool IsDead(const Frame& frame, const PathInfo& path) {
    const BotPaths* const next = frame.TryGet<BotPaths>(path.NextEntity);
    return next && next->IsDeadPoint;
}

Fixed WeightOf(const Frame& frame, EntityRef entity, const BotPaths& from, const PathInfo& path) {
    if (IsDead(frame, path)) return 0;
    Fixed weight = path.PathWeight;
    if (const auto* const place = frame.TryGet<Lockstep::Transform3D>(path.NextEntity)) {
        const Fixed distance = BotRules::WayTo(frame, entity, place->Position).Length();
        weight += path.DistanceWeight / Lockstep::FixedMath::Max(distance, ShortestDistance);
    }
    const BotPaths* const next = frame.TryGet<BotPaths>(path.NextEntity);
    if (from.IsWaitTrigger && next && next->IsPathTrigger) weight += TriggeredWeight;
    return weight;
}

// Somewhere in the area of a waypoint, but not at its edge. Nothing for an area without a shape.
std::optional<FixedVector3> RandomPlaceIn(Frame& frame, EntityRef waypoint) {
    const auto& transform = frame.Get<Lockstep::Transform3D>(waypoint);
    const auto* const collider = frame.TryGet<Lockstep::Collider3D>(waypoint);
    const auto draw = [&](Fixed half, Fixed margin) {
        const Fixed end = half - half * margin;
        return frame.Random().Next(-end, end);
    };
    if (collider && collider->Shape.Kind == Lockstep::ShapeKind3D::Sphere) {
        const Fixed x = draw(collider->Shape.Radius, Margin);
        const Fixed z = draw(collider->Shape.Radius, Margin);
        return transform.Position + FixedVector3(x, 0, z);
    }
    if (collider && collider->Shape.Kind == Lockstep::ShapeKind3D::Box) {
        const Fixed x = draw(collider->Shape.HalfExtents.X, Fixed::Half);
        const Fixed z = draw(collider->Shape.HalfExtents.Z, Margin);
        return transform.ToWorld({x, 0, z});
    }
    return {};
}

}  // namespace

Lockstep::FixedVector2 BotRules::WayTo(const Frame& frame, EntityRef entity, const FixedVector3& place) {
    return OnMap(place - frame.Get<Lockstep::Transform3D>(entity).Position);
}

void BotRules::SetBotPath(Frame& frame, EntityRef entity, BotPaths& botPaths) {
    auto& bot = frame.Get<Bot>(entity);
    if (bot.preciseTriggerLevel != 0 && bot.preciseTriggerLevel == botPaths.PreciseTrigger) {
        bot.curReactTime += 1;
        return;
    }
    if (bot.curReactTime < bot.maxReactTime) return;

    PathInfo info = RandomPath(frame, entity, botPaths);
    const auto* const next = frame.TryGet<Lockstep::Transform3D>(info.NextEntity);
    if (next) info.HasNextPos = info.NeedMove = true;
    SetWay(bot, info);
    if (!next) return;
    const BotPaths* const nextPaths = frame.TryGet<BotPaths>(info.NextEntity);
    if (nextPaths && nextPaths->IsAreaPos)
        bot.NextPos = RandomPlaceIn(frame, info.NextEntity).value_or(bot.NextPos);
    else
        bot.NextPos = next->Position.Horizontal();
}

void BotRules::SetWay(Bot& bot, const PathInfo& info) {
    bot.CurDelayJump = bot.CurDelayMove = bot.CurDelayRush = 0;
    bot.NeedJump = info.NeedJump;
    bot.NeedMove = info.NeedMove;
    bot.NeedRush = info.NeedRush;
    bot.DelayJump = info.DelayJump;
    bot.DelayMove = info.DelayMove;
    bot.DelayRush = info.DelayRush;
}

PathInfo BotRules::RandomPath(Frame& frame, EntityRef entity, BotPaths& botPaths) {
    const auto paths = frame.Heap().TryResolve(botPaths.Paths);
    if (!paths || paths.Count() == 0) return {};
    if (paths.Count() == 1) {
        if (IsDead(frame, paths[0])) botPaths.IsDeadPoint = true;
        return paths[0];
    }
    const auto weightOf = [&](const PathInfo& path) { return WeightOf(frame, entity, botPaths, path); };
    Fixed sum;
    for (const PathInfo& path : paths) sum += weightOf(path);
    // When all ways from a waypoint are dead ends, the waypoint is one, too.
    if (sum == 0) botPaths.IsDeadPoint = true;
    const int chosen = IListExtensions::FindByWeight(paths, frame.Random().NextInclusive(0, sum), weightOf);
    return paths[chosen < 0 ? 0 : chosen];
}

}  // namespace Simulation
