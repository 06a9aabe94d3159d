#pragma once

#include <cstdint>
#include <vector>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/CMath.h"
#include "base/geometry/Vector3.h"

namespace Varnis::Geometry {

struct Triangle {
    Vector3 A;
    Vector3 B;
    Vector3 C;

    // The smallest box around the triangle.
    constexpr BoundingBox AABB() const noexcept {
        return {CMath::Min(A.X, B.X, C.X), CMath::Min(A.Y, B.Y, C.Y), CMath::Min(A.Z, B.Z, C.Z),
                CMath::Max(A.X, B.X, C.X), CMath::Max(A.Y, B.Y, C.Y), CMath::Max(A.Z, B.Z, C.Z)};
    }
};

class Triangles {
public:
    std::vector<Triangle> Vertices;

    std::int32_t Count() const noexcept { return static_cast<std::int32_t>(Vertices.size()); }

    // Calls action(triangle) for each triangle in turn. The action may change Vertices; the walk goes on in
    // the new list.
    template <class Action>
    void ForEachTrangles(Action&& action) const {
        for (std::size_t i = 0; i < Vertices.size(); ++i) action(Triangle(Vertices[i]));
    }
};

}  // namespace Varnis::Geometry
