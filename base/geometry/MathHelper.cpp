/*
 * Brings angles into one turn around zero, and tests optional vectors.
 */
#include "base/geometry/MathHelper.h"

#include "base/geometry/Vector3.h"

namespace Varnis::Geometry {

float MathHelper::WrapAngle(float angle) noexcept {
    const auto rest =
        static_cast<float>(std::remainder(static_cast<double>(angle), static_cast<double>(TwoPi)));
    // The remainder can be exactly -Pi, which has to come out as Pi.
    if (rest <= -Pi) return rest + TwoPi;
    return rest > Pi ? rest - TwoPi : rest;
}

bool MathHelper::IsNullOrNaN(const std::optional<Vector3>& v) noexcept {
    return !v || v->IsNaN();
}

}  // namespace Varnis::Geometry
