/*
 * Works out the bounds of a mapped rectangle and the inverse of a map.
 */
#include "framework/uikit/Affine.h"

#include <algorithm>

namespace Kui {

Rectangle Affine::operator()(const Rectangle& area) const {
    const Vector2 corners[] = {
        (*this)(Vector2(area.Left(), area.Top())), (*this)(Vector2(area.Right(), area.Top())),
        (*this)(Vector2(area.Left(), area.Bottom())), (*this)(Vector2(area.Right(), area.Bottom()))};
    const auto [left, right] = std::minmax({corners[0].X, corners[1].X, corners[2].X, corners[3].X});
    const auto [top, bottom] = std::minmax({corners[0].Y, corners[1].Y, corners[2].Y, corners[3].Y});
    return {left, top, right - left, bottom - top};
}

Affine Affine::Inverse() const {
    const float area = Right.X * Down.Y - Right.Y * Down.X;
    if (area == 0) return {{0, 0}, {0, 0}, Vector2(-1e9f)};
    Affine inverse{{Down.Y / area, -Right.Y / area}, {-Down.X / area, Right.X / area}, {}};
    // Origin is still zero here, so the call on the right only turns and stretches. With scale 2
    // and Origin (10, 0) it gives (5, 0), so the new Origin is (-5, 0) and (10, 0) leads back to
    // (0, 0).
    inverse.Origin = Vector2() - inverse(Origin);
    return inverse;
}

}  // namespace Kui
