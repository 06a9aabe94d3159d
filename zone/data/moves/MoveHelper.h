#pragma once

#include "base/geometry/MotionHelper.h"
#include "base/geometry/Vector3.h"
#include "zone/data/Basics.h"

// How units and spells move and turn in a step. Speeds are per second, intervals in milliseconds, angles in
// radians from +X towards +Y.
namespace Orbel::Data::Helper::MoveHelper {

using Geometry::MotionHelper::GetDistance;

constexpr float GetTurnSpeed(float turnSpeedSEC, std::int32_t intervalMS) {
    return GetDistance(intervalMS, turnSpeedSEC);
}

// Changes `speedSEC` as templates define it: by `addSEC`, and by `percentSEC` percent of the speed itself,
// both per second.
inline void Accelerate(std::int32_t intervalMS, float& speedSEC, float addSEC, float percentSEC) noexcept {
    Geometry::MotionHelper::UpdateSpeed(intervalMS, speedSEC, addSEC, percentSEC / 100);
}

// The direction after turning from `curD` to `dstD` the shorter way, by at most `delta`. If `delta` is not
// positive, it is `dstD`.
float DirectionChange(float curD, float dstD, float delta);
float DirectionChange(float curD, float dstD, float turnSpeedSEC, std::int32_t intervalMS);
// Turns towards the place `target`. If `src` is that place, the direction stays.
float DirectionChange(const Geometry::Vector2& src, float curD, const Geometry::Vector2& target,
                      float turnSpeedSEC, std::int32_t intervalMS);

// Turns `direction` towards the target, then moves `pos` ahead and towards the target's height. The move does
// not stop at the target.
void MoveToTargetTunning(Geometry::Vector3& pos, float& direction, const Geometry::Vector3& target,
                         float speedSEC, float turnSpeedSEC, std::int32_t intervalMS);

}  // namespace Orbel::Data::Helper::MoveHelper
