#include "framework/voxel/terrain/VoxelRayCast.h"

#include <algorithm>
#include <ranges>

#include "base/geometry/CMath.h"
#include "base/geometry/Ray.h"
#include "base/geometry/VectorHelper.h"

namespace Varnis::Voxel::Data::VoxelRayCast {

using Geometry::RayCast;
using Geometry::Vector2;
using Geometry::Vector3;

namespace {

// Tries the layers along the ray, in each cell from the top down.
template <class Touches>
VoxelLayer* Cast(const VoxelTerrain3D* terrain, const RayCast& ray, Touches touches) {
    if (terrain == nullptr) return nullptr;
    const Vector2 size(terrain->TotalSizeX(), terrain->TotalSizeY());
    const float direction = CMath::GetDegree(ray.normal.X, ray.normal.Y);
    Vector2 start = ray.center;
    float length = 0;
    // The walk begins where the ray enters the grid, and is over after its diagonal at the latest.
    if (ray.normal.X != 0 || ray.normal.Y != 0) {
        Vector2 way;
        Geometry::VectorHelper::MovePolar(way, direction, 1);
        const auto part = Geometry::Ray({start, 0}, {way, 0}).PartIn({Vector3::Zero, {size, 0}});
        if (!part || *part->Leaves < 0) return nullptr;
        start = start + way * std::max(*part->Enters, 0.0F);
        length = size.Length();
    }
    VoxelLayer* found = nullptr;
    terrain->ForEachCellsRayStepPloar(
        start.X, start.Y, direction, length,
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
        // Behind the start.
        if (Vector3::Dot(touch - ray.center, ray.normal) < 0) return false;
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
