/*
 * Places the four corners of a rectangle in the world.
 */
#include "platform/engine/scene/Area.h"

#include "platform/engine/scene/Fields.h"

namespace Engine {

std::array<Vector3, 4> Area::Corners() const {
    // The object is the origin here: a width of 100 with a pivot of 0.5 reaches from -50 to 50,
    // with a pivot of 0 from 0 to 100.
    const float left = -Pivot.X * Size.X, right = left + Size.X;
    const float bottom = -Pivot.Y * Size.Y, top = bottom + Size.Y;
    std::array<Vector3, 4> corners = {Vector3(left, bottom, 0), Vector3(left, top, 0), Vector3(right, top, 0),
                                      Vector3(right, bottom, 0)};
    const Matrix& place = Object().Transform().ToWorld();
    for (Vector3& corner : corners) corner = Vector3::Transform(corner, place);
    return corners;
}

void Area::Describe(Fields& fields) {
    fields("size", Size);
    fields("pivot", Pivot);
}

}  // namespace Engine
