/*
 * Turns the object's position and a half size into an axis-aligned box, and hands both settings to
 * Fields by name.
 */
#include "framework/engine/tools/VoxelAABB.h"

#include "platform/engine/scene/Fields.h"

namespace Varnis::Engine3D {

Geometry::BoundingBox VoxelAABB::GetBounds() const {
    const Geometry::Vector3 centre = Object().Transform().Position();
    // A centre at X = 10 with a half size of 100 gives X from -90 to 110.
    return {centre - boundsExtends, centre + boundsExtends};
}

void VoxelAABB::Describe(::Engine::Fields& fields) {
    fields("boundsExtends", boundsExtends);
    fields("color", color);
}

}  // namespace Varnis::Engine3D
