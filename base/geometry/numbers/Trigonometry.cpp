/*
 * Forwards each call to the standard math function from a separate source file, so that callers
 * see declarations and no body.
 */
#include "base/geometry/numbers/Trigonometry.h"

#include <cmath>

namespace Varnis::Trigonometry {

double Sin(double angle) noexcept {
    return std::sin(angle);
}

double Cos(double angle) noexcept {
    return std::cos(angle);
}

double Tan(double angle) noexcept {
    return std::tan(angle);
}

double Acos(double cosine) noexcept {
    return std::acos(cosine);
}

double Atan2(double y, double x) noexcept {
    return std::atan2(y, x);
}

}  // namespace Varnis::Trigonometry
