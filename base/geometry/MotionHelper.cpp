/*
 * Advances speed, facing, position and height one time step at a time, and predicts how long a
 * thrown body stays up. The distance for a step comes from GetDistance, which joins per-second
 * rates with millisecond intervals. Steering is layered: MoveToTargetTunning asks DirectionChange
 * for a facing, which hands the bounded turn to Turn. State lives with the caller and is updated
 * through references.
 */
#include "base/geometry/MotionHelper.h"

#include <cmath>
#include <limits>

#include "base/geometry/VectorHelper.h"
#include "base/geometry/numbers/Numbers.h"
#include "base/geometry/numbers/Trigonometry.h"

namespace Varnis::Geometry::MotionHelper {

// Both parts are worked out from the old speed before it changes. At speed 10 with addSec 4 and
// accSec 0.5, 500 ms add 2 and 2.5, giving 14.5.
void UpdateSpeed(std::int32_t intervalMS, float& speedSec, float addSec, float accSec) noexcept {
    const float added = GetDistance(intervalMS, addSec);
    // An infinite speed times 0 would be NaN.
    const float accelerated = accSec == 0 ? 0 : GetDistance(intervalMS, speedSec * accSec);
    speedSec += added + accelerated;
}

void UpdateSpeed(std::int32_t intervalMS, float& speedSec, float addSec, float accSec, float speedMin,
                 float speedMax) noexcept {
    UpdateSpeed(intervalMS, speedSec, addSec, accSec);
    // Clamping comes last, so a speed that was already outside the range is pulled in too.
    speedSec = CMath::Clamp(speedSec, speedMin, speedMax);
}

float Turn(float curD, float dstD, float most) noexcept {
    const float dst = CMath::OpitimizeRadians(dstD) + CMath::PI_MUL_2;
    const float cur = CMath::OpitimizeRadians(curD) + CMath::PI_MUL_2;
    const float direct = std::abs(dst - cur);
    const float acrossZero = CMath::PI_MUL_2 - direct;
    // The shorter way decides the sign of the step. A direct gap of 5.5 leaves about 0.78 across
    // the wrap, so with dst above cur the facing decreases. An exact half turn goes the direct
    // way.
    if (direct > acrossZero) {
        if (acrossZero <= most) return dstD;
        return dst > cur ? curD - most : curD + most;
    }
    // A target within reach is returned as given, so the facing lands on it without overshoot.
    // Otherwise the step is added to the raw curD, and the result is not wrapped again.
    if (direct <= most) return dstD;
    return dst > cur ? curD + most : curD - most;
}

float DirectionChange(float dstD, float curD, float turnSpeedSEC, std::int32_t intervalMS) noexcept {
    return turnSpeedSEC > 0 ? Turn(curD, dstD, GetDistance(intervalMS, turnSpeedSEC)) : dstD;
}

void MoveToTargetTunning(Vector2& src, float& direction, const Vector2& target, float speedSEC,
                         float turnSpeedSEC, std::int32_t intervalMS) noexcept {
    // The facing is stored first, so this step already moves along the turned direction.
    direction = DirectionChange(VectorHelper::GetDegree(src, target), direction, turnSpeedSEC, intervalMS);
    VectorHelper::MovePolar(src, direction, speedSEC, static_cast<float>(intervalMS));
}

std::int32_t CalculateFlyTimeMS(float z, float z_speed, float z_limit, float gravity,
                                std::int32_t intervalMS) noexcept {
    constexpr std::int32_t longest = std::numeric_limits<std::int32_t>::max();
    // 64 bits hold a million steps of any interval; the result is cut to 32 bits on return.
    std::int64_t total = 0;
    for (int step = 0; step < 1'000'000; ++step) {
        const float rise = GetDistance(intervalMS, z_speed);
        z += rise;
        total += intervalMS;
        // The part of the step below 0 does not count.
        if (z < 0) total -= TruncateTo<std::int32_t>(std::abs(z / rise * static_cast<float>(intervalMS)));
        // Written as a negation so that a NaN height also ends the loop. Starting at 1 with speed
        // -4 and steps of 1000 ms, z becomes -3, 750 ms are taken back and 250 remain.
        if (!(z > 0)) return static_cast<std::int32_t>(CMath::Min<std::int64_t>(total, longest));

        // The check follows the move, so z can pass the limit by part of a step. Gravity then
        // starts the fall from speed 0.
        if (z_limit != 0 && z > z_limit && z_speed > 0) z_speed = 0;
        z_speed -= GetDistance(intervalMS, gravity);
    }
    return longest;
}

float CalulateParabolicHeight(float maxHeight, std::int32_t totalTimeMS,
                              std::int32_t currentTimeMS) noexcept {
    // The curve is half a sine wave: a quarter of the time gives about 0.71 of maxHeight. Times
    // are not clamped, so one past the end gives a negative height.
    const float part = static_cast<float>(currentTimeMS) / static_cast<float>(totalTimeMS);
    return static_cast<float>(Trigonometry::Sin(part * CMath::PI_F) * maxHeight);
}

}  // namespace Varnis::Geometry::MotionHelper
