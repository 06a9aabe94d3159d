#pragma once

#include <cstdint>

#include "base/geometry/CMath.h"
#include "base/geometry/Vector2.h"

// Motion in steps: speeds per second, intervals in milliseconds, angles in radians from +X towards +Y.
namespace Varnis::Geometry::MotionHelper {

// Adds `addSec` per second, and `accSec` times the speed itself per second.
void UpdateSpeed(std::int32_t intervalMS, float& speedSec, float addSec, float accSec) noexcept;
void UpdateSpeed(std::int32_t intervalMS, float& speedSec, float addSec, float accSec, float speedMin,
                 float speedMax) noexcept;

constexpr float GetDistance(std::int32_t timeMS, float speedSEC) noexcept {
    return CMath::GetSpeedDistance(timeMS, speedSEC);
}

// The facing after turning from curD to dstD the shorter way, by `most` radians at most.
float Turn(float curD, float dstD, float most) noexcept;
// Like Turn, for one step. Without a turning speed, it turns at once.
float DirectionChange(float dstD, float curD, float turnSpeedSEC, std::int32_t intervalMS) noexcept;

// Turns a body towards the target and then moves it ahead. It does not stop at the target.
void MoveToTargetTunning(Vector2& src, float& direction, const Vector2& target, float speedSEC,
                         float turnSpeedSEC, std::int32_t intervalMS) noexcept;

// How many milliseconds a body stays above height 0 that starts at z with z_speed. It stops rising once it is
// above z_limit, unless that is 0. Returns the largest number for a body that is still up after a million
// steps.
std::int32_t CalculateFlyTimeMS(float z, float z_speed, float z_limit, float gravity,
                                std::int32_t intervalMS) noexcept;

// The height on a curve that begins and ends at 0 and is highest in the middle of the time.
float CalulateParabolicHeight(float maxHeight, std::int32_t totalTimeMS, std::int32_t currentTimeMS) noexcept;

}  // namespace Varnis::Geometry::MotionHelper
