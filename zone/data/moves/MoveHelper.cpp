/*
 * Turns and moves a place by one step of time. Each overload of DirectionChange works out one more
 * argument and passes on to the next, down to the first, which limits the turn.
 * MoveToTargetTunning turns before it moves, so a slow turner follows a curve.
 */
#include "zone/data/moves/MoveHelper.h"

#include "base/geometry/VectorHelper.h"

namespace Orbel::Data::Helper::MoveHelper {

namespace VectorHelper = Geometry::VectorHelper;

float DirectionChange(float curD, float dstD, float delta) {
    return delta > 0 ? Geometry::MotionHelper::Turn(curD, dstD, delta) : dstD;
}

float DirectionChange(float curD, float dstD, float turnSpeedSEC, std::int32_t intervalMS) {
    // A turn speed of 0 gives a delta of 0, and thus turns at once to `dstD` rather than not at
    // all.
    return DirectionChange(curD, dstD, GetTurnSpeed(turnSpeedSEC, intervalMS));
}

float DirectionChange(const Geometry::Vector2& src, float curD, const Geometry::Vector2& target,
                      float turnSpeedSEC, std::int32_t intervalMS) {
    if (src == target) return curD;
    return DirectionChange(curD, VectorHelper::GetDegree(src, target), turnSpeedSEC, intervalMS);
}

void MoveToTargetTunning(Geometry::Vector3& pos, float& direction, const Geometry::Vector3& target,
                         float speedSEC, float turnSpeedSEC, std::int32_t intervalMS) {
    direction = DirectionChange(direction, VectorHelper::GetDegree(pos, target), turnSpeedSEC, intervalMS);
    const float step = GetDistance(intervalMS, speedSEC);
    // The aim is ten steps ahead, so that the height changes slowly.
    Geometry::Vector3 aim(pos.X, pos.Y, target.Z);
    // With a step of 2 the aim is 20 ahead, so a target 5 higher raises `pos` by about 0.5.
    VectorHelper::MovePolar(aim, direction, step * 10);
    VectorHelper::MoveTo3D(pos, aim, step);
}

}  // namespace Orbel::Data::Helper::MoveHelper
