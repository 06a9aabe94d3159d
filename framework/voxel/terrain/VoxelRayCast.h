#pragma once

#include "base/geometry/Vector3.h"
#include "base/geometry/shapes/RayCast.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"

// These find the layer that a ray meets first. The length of the ray does not count. Null if there is none,
// or if `terrain` is null.
namespace Varnis::Voxel::Data::VoxelRayCast {

// Looks for the surface of a layer. If none is met, `touch` is where the ray met the last plane that was
// tried.
VoxelLayer* RayCastVoxel(const VoxelTerrain3D* terrain, const Geometry::RayCast& ray,
                         Geometry::Vector3& touch);
// Looks for the whole slab of a layer. If none is met, `touch` is zero.
VoxelLayer* RayCastVoxelBounding(const VoxelTerrain3D* terrain, const Geometry::RayCast& ray,
                                 Geometry::Vector3& touch);

}  // namespace Varnis::Voxel::Data::VoxelRayCast
