// Where a thing may be on a terrain, and where it gets when it moves.
#include <cstdlib>

#include "base/geometry/VectorHelper.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Varnis::Voxel::Data {

using Geometry::Vector2;
using Geometry::Vector3;
using Geometry::Terrain::ITerrainBlock;

bool VoxelTerrain3D::TryUpdatePos(Vector3& pos, ITerrainBlock*& layer) const {
    layer = GetVoxelLayerByPos(pos);
    if (layer == nullptr || !(pos.Z >= layer->Upward() - StepIntercept())) return false;
    pos.Z = std::max(pos.Z, layer->Upward());
    return true;
}

bool VoxelTerrain3D::TryMoveTo(Vector3& target, ITerrainBlock*& touchLayer) const {
    if (!TryUpdatePos(target, touchLayer)) return false;
    touchLayer = nullptr;
    return true;
}

bool VoxelTerrain3D::TryIntersectMapByPos(const Vector3& pos, ITerrainBlock*& layer) const {
    layer = GetVoxelLayerByPos(pos);
    return layer != nullptr && pos.Z < layer->Upward();
}

bool VoxelTerrain3D::TryTestInAirByPos(const Vector3& pos, ITerrainBlock*& layer) const {
    layer = GetVoxelLayerByPos(pos, true);
    // A position below the ground is not in the air.
    return layer != nullptr && pos.Z > layer->Upward();
}

bool VoxelTerrain3D::TryMoveSpellOnFloor(Vector3& pos, ITerrainBlock*& layer, float direction,
                                         float distance) const {
    Vector2 target = pos;
    Geometry::VectorHelper::MovePolar(target, direction, distance);
    return TryMoveSpellOnFloor(pos, layer, target);
}

bool VoxelTerrain3D::TryMoveSpellOnFloor(Vector3& pos, ITerrainBlock*& layer, const Vector2& target) const {
    auto* const current = dynamic_cast<VoxelLayer*>(layer);
    if (current == nullptr) return false;
    const float step = StepIntercept();
    int x, y;
    WorldPosToVoxel(target.X, target.Y, x, y);
    const std::int64_t ox = std::int64_t{x} - current->X();
    const std::int64_t oy = std::int64_t{y} - current->Y();
    if (std::abs(ox) > 1 || std::abs(oy) > 1) {
        const VoxelCell* const cell = GetVoxelCell(x, y);
        VoxelLayer* const touched = cell != nullptr ? cell->TryTouchMoveTo(pos, step) : nullptr;
        if (touched == nullptr) return false;
        layer = touched;
        pos = {target, pos.Z};
        return true;
    }

    const auto tryStep = [&](std::int64_t toX, std::int64_t toY) {
        VoxelLayer* const next = current->GetNextNode(static_cast<int>(toX), static_cast<int>(toY));
        if (next == nullptr || !next->TryTouchMoveTo(pos, step)) return false;
        layer = next;
        return true;
    };
    const bool isDiagonal = ox != 0 && oy != 0;
    if ((ox == 0 && oy == 0) || tryStep(ox, oy)) {
        pos = {target, pos.Z};
    } else if (isDiagonal && tryStep(ox, 0)) {
        pos.X = target.X;
    } else if (isDiagonal && tryStep(0, oy)) {
        pos.Y = target.Y;
    } else {
        if (oy == 0) pos.Y = target.Y;
        if (ox == 0) pos.X = target.X;
    }
    return false;
}

}  // namespace Varnis::Voxel::Data
