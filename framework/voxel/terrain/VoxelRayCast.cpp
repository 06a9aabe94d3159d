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
    const Vector2 start = ray.center;
    Vector2 from = start;
    Vector2 to = start;
    if (ray.normal.X != 0 || ray.normal.Y != 0) {
        Vector2 way;
        Geometry::VectorHelper::MovePolar(way, CMath::GetDegree(ray.normal.X, ray.normal.Y), 1);
        const Vector2 size(terrain->TotalSizeX(), terrain->TotalSizeY());
        const auto part = Geometry::Ray({start, 0}, {way, 0}).PartIn({Vector3::Zero, {size, 0}});
        if (!part || *part->Leaves < 0) return nullptr;
        // The walk leads through the grid alone. Its ends lie a little inside, since a step across the edge
        // could pass over a corner.
        const Vector2 edge(terrain->GridCellSize() / 1024);
        const auto at = [&](float distance) {
            return Vector2::Clamp(start + way * distance, edge, size - edge);
        };
        from = at(std::max(*part->Enters, 0.0F));
        to = at(*part->Leaves);
    }
    VoxelLayer* found = nullptr;
    terrain->ForEachCellsRayStep(
        from.X, from.Y, to.X, to.Y,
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
