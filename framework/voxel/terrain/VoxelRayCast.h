#pragma once

#include "base/geometry/Vector3.h"
#include "base/geometry/shapes/RayCast.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"

// Which layer of a terrain a ray meets first. The length of the ray does not count. Null when there is none,
// and for a null terrain.
namespace Varnis::Voxel::Data::VoxelRayCast {

// By its surface. Without one, `touch` is where the ray met the last plane that was tried.
VoxelLayer* RayCastVoxel(const VoxelTerrain3D* terrain, const Geometry::RayCast& ray,
                         Geometry::Vector3& touch);
// By its slab. Without one, `touch` is zero.
VoxelLayer* RayCastVoxelBounding(const VoxelTerrain3D* terrain, const Geometry::RayCast& ray,
                                 Geometry::Vector3& touch);

}  // namespace Varnis::Voxel::Data::VoxelRayCast
