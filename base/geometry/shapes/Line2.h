#pragma once

#include "base/geometry/Vector2.h"

namespace Varnis::Geometry {

// A segment from P to Q. The segment from Q to P is not equal to it.
struct Line2 {
    Vector2 P;
    Vector2 Q;

    constexpr Line2() = default;
    constexpr Line2(const Vector2& p, const Vector2& q) : P(p), Q(q) {}
    constexpr Line2(float x1, float y1, float x2, float y2) : P(x1, y1), Q(x2, y2) {}

    friend constexpr bool operator==(const Line2&, const Line2&) = default;
};

}  // namespace Varnis::Geometry
