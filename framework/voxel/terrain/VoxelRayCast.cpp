#include "framework/voxel/terrain/VoxelRayCast.h"

#include <ranges>

#include "base/geometry/CMath.h"

namespace Varnis::Voxel::Data::VoxelRayCast {

using Geometry::RayCast;
using Geometry::Vector2;
using Geometry::Vector3;

namespace {

// Tries the layers along the ray, in each cell from the top down.
template <class Touches>
VoxelLayer* Cast(const VoxelTerrain3D* terrain, const RayCast& ray, Touches touches) {
    if (terrain == nullptr) return nullptr;
    const float length =
        Vector2(terrain->TotalSizeX(), terrain->TotalSizeY()).Length() * Vector2(ray.normal).Length();
    VoxelLayer* found = nullptr;
    terrain->ForEachCellsRayStepPloar(
        ray.center.X, ray.center.Y, CMath::GetDegree(ray.normal.X, ray.normal.Y), length,
        [&](const VoxelCell& cell, int, int, float, float) {
            for (VoxelLayer& layer : std::views::reverse(cell.Layers())) {
                if (!touches(layer)) continue;
                found = &layer;
                return true;
            }
            return false;
        },
        false);
    return found;
}

}  // namespace

VoxelLayer* RayCastVoxel(const VoxelTerrain3D* terrain, const RayCast& ray, Vector3& touch) {
    touch = Vector3::Zero;
    return Cast(terrain, ray, [&](const VoxelLayer& layer) {
        touch = RayCast::RayPlaneIntersection(ray, {{0, 0, layer.Upward()}, Vector3::UnitZ});
        const Geometry::BoundingBox box = layer.GetBlockBoundingBox();
        return touch.X >= box.Min.X && touch.X <= box.Max.X && touch.Y >= box.Min.Y && touch.Y <= box.Max.Y;
    });
}

VoxelLayer* RayCastVoxelBounding(const VoxelTerrain3D* terrain, const RayCast& ray, Vector3& touch) {
    touch = Vector3::Zero;
    return Cast(terrain, ray, [&](const VoxelLayer& layer) {
        const auto hit = RayCast::RayBoundingBoxIntersection(ray, layer.GetBlockBoundingBox());
        if (hit) touch = *hit;
        return hit.has_value();
    });
}

}  // namespace Varnis::Voxel::Data::VoxelRayCast
