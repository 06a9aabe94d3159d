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

// Gets faster or slower, as templates have it: by so much, and by so many percent of the speed itself.
inline void Accelerate(std::int32_t intervalMS, float& speedSEC, float addSEC, float percentSEC) noexcept {
    Geometry::MotionHelper::UpdateSpeed(intervalMS, speedSEC, addSEC, percentSEC / 100);
}

// The facing after turning from curD to dstD the shorter way, by `delta` at most. Without one it turns at
// once.
float DirectionChange(float curD, float dstD, float delta);
float DirectionChange(float curD, float dstD, float turnSpeedSEC, std::int32_t intervalMS);
// Towards a place. Who stands there keeps his facing.
float DirectionChange(const Geometry::Vector2& src, float curD, const Geometry::Vector2& target,
                      float turnSpeedSEC, std::int32_t intervalMS);

// Turns towards the target, and then moves ahead and towards the target's height. It does not stop there.
void MoveToTargetTunning(Geometry::Vector3& pos, float& direction, const Geometry::Vector3& target,
                         float speedSEC, float turnSpeedSEC, std::int32_t intervalMS);

}  // namespace Orbel::Data::Helper::MoveHelper
