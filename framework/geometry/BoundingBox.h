#pragma once

#include <limits>

#include "framework/geometry/Location3D.h"
#include "framework/geometry/Size3D.h"
#include "framework/geometry/Vector3.h"

namespace Varnis::Geometry {

// The box between two opposite corners, its faces included. Nothing enforces Min <= Max.
struct BoundingBox {
    Vector3 Min;
    Vector3 Max;

    constexpr BoundingBox() = default;
    constexpr BoundingBox(const Vector3& min, const Vector3& max) : Min(min), Max(max) {}
    constexpr BoundingBox(float minX, float minY, float minZ, float maxX, float maxY, float maxZ)
        : Min(minX, minY, minZ), Max(maxX, maxY, maxZ) {}
    constexpr BoundingBox(const Location3D& location, const Size3D& size)
        : Min(location), Max(Location3D(location.X + size.X, location.Y + size.Y, location.Z + size.Z)) {}

    static constexpr int CornerCount = 8;
    // The largest and the lowest floats: what the bounds of a set of points start from.
    static constexpr Vector3 MaxVector3{std::numeric_limits<float>::max()};
    static constexpr Vector3 MinVector3{std::numeric_limits<float>::lowest()};

    friend constexpr bool operator==(const BoundingBox&, const BoundingBox&) = default;

    template <class Archive>
    void io(Archive& archive) {
        archive.Body(Min);
        archive.Body(Max);
    }
};

}  // namespace Varnis::Geometry
