#pragma once

#include "base/geometry/BoundingBox.h"
#include "platform/engine/debug/Mark.h"
#include "platform/engine/scene/Space.h"

namespace Varnis::Engine3D {

// Marks the part of a scene that becomes a landscape of voxels: a box around its object. The box does not
// turn with the object.
class VoxelAABB final : public ::Engine::Mark {
public:
    using Mark::Mark;

    // Half the size of the box, in metres.
    Geometry::Vector3 boundsExtends{100};
    // The colour in which tools show the box.
    Geometry::Vector4 color{1, 0.92156863F, 0.015686275F, 1};

    Geometry::BoundingBox GetBounds() const;
    Geometry::BoundingBox Box() const override { return GetBounds(); }
    Geometry::Vector4 Tint() const override { return color; }

    void Describe(::Engine::Fields& fields) override;
};

}  // namespace Varnis::Engine3D
