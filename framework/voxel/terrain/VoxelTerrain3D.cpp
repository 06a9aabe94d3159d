#include "framework/voxel/terrain/VoxelTerrain3D.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "framework/core/util/Format.h"

namespace Varnis::Voxel::Data {

using Geometry::Vector3;

namespace {

// Goes through a rectangle of cells, beginning at a random one, until `accept` returns true.
template <class Accept>
VoxelCell* FindFromAnywhere(const VoxelTerrain3D& terrain, Random& random, int x, int y, int w, int h,
                            Accept accept) {
    const int firstX = random.Next(std::numeric_limits<int>::max());
    const int firstY = random.Next(std::numeric_limits<int>::max());
    for (int i = w - 1; i >= 0; --i) {
        for (int j = h - 1; j >= 0; --j) {
            VoxelCell* const cell = terrain.GetVoxelCell(x + (firstX % w + i) % w, y + (firstY % h + j) % h);
            if (cell != nullptr && accept(*cell)) return cell;
        }
    }
    return nullptr;
}

VoxelLayer* AnyLayer(const VoxelCell* cell, Random& random) {
    return cell != nullptr ? &cell->Layers()[static_cast<std::size_t>(random.Next(cell->LayerCount()))]
                           : nullptr;
}

bool AcceptAny(const VoxelCell&) {
    return true;
}

}  // namespace

void VoxelTerrain3D::CheckSize(float cellSize, int xCount, int yCount) {
    if (!(cellSize > 0) || !std::isfinite(cellSize))
        throw ArgumentException("The cells of a terrain have a size above 0.");
    if (xCount < 0 || yCount < 0 || xCount > MaxLength || yCount > MaxLength ||
        std::int64_t{xCount} * yCount > MaxPlaces)
        throw ArgumentException(Format("No terrain has {0} x {1} cells.", xCount, yCount));
}

void VoxelTerrain3D::SetGrid(float cellSize, int xCount, int yCount) {
    CheckSize(cellSize, xCount, yCount);
    gridCellSize_ = cellSize;
    cells_ = CellGrid(xCount, yCount);
    aabb_ = {0, 0, 0, TotalSizeX(), TotalSizeY(), 0};
}

std::string VoxelTerrain3D::ToString() const {
    return Format("Size={0},{1} : CellSize={2} : TotalCell={3} : TotalLayer={4} : {5}", XCount(), YCount(),
                  gridCellSize_, totalCellCount_, totalLayerCount_, cfg_->ToString());
}

void VoxelTerrain3D::WorldSizeToVoxel(float radius, int& size) const noexcept {
    size = TruncateTo<int>(std::ceil(radius / gridCellSize_));
}

bool VoxelTerrain3D::TryClampVoxelPos(int& x, int& y) const noexcept {
    const int oldX = x;
    const int oldY = y;
    // In a grid without cells, this gives 0, which is as good as any other place.
    x = std::max(std::min(x, XCount() - 1), 0);
    y = std::max(std::min(y, YCount() - 1), 0);
    return x != oldX || y != oldY;
}

VoxelLayer* VoxelTerrain3D::GetVoxelLayerByAltitude(int x, int y, float z, bool ground) const noexcept {
    const VoxelCell* const cell = GetVoxelCell(x, y);
    if (cell == nullptr) return nullptr;
    VoxelLayer* const layer = cell->GetLayerByAltitude(z);
    return layer == nullptr && ground ? &cell->GroundLayer() : layer;
}

VoxelLayer* VoxelTerrain3D::GetVoxelLayerByPos(const Vector3& pos, bool ground) const {
    int x, y;
    WorldPosToVoxel(pos.X, pos.Y, x, y);
    return GetVoxelLayerByAltitude(x, y, pos.Z, ground);
}

VoxelLayer* VoxelTerrain3D::GetVoxelLayerByObject(Vector3& pos) const {
    int x, y;
    WorldPosToVoxel(pos.X, pos.Y, x, y);
    const bool isOutside = TryClampVoxelPos(x, y);
    const VoxelCell* const cell = GetVoxelCell(x, y);
    if (cell == nullptr) return nullptr;
    if (isOutside) pos = {cell->GetCenterPos(), pos.Z};
    return &cell->GetLayerByObject(pos);
}

Array2D<VoxelLayer*> VoxelTerrain3D::GetVoxelLayersPlane(VoxelLayer& start, int w, int h) const {
    Array2D<VoxelLayer*> plane(w, h);
    for (int y = 0; y < h; ++y) {
        for (int x = 0; x < w; ++x) {
            VoxelLayer* const layer = x > 0   ? plane(x - 1, y)->GetNextNode(1, 0)
                                      : y > 0 ? plane(0, y - 1)->GetNextNode(0, 1)
                                              : &start;
            if (layer == nullptr) return {};
            plane(x, y) = layer;
        }
    }
    return plane;
}

VoxelCell* VoxelTerrain3D::GetRandomCell(Random& random) const {
    return FindFromAnywhere(*this, random, 0, 0, XCount(), YCount(), AcceptAny);
}

VoxelLayer* VoxelTerrain3D::GetRandomLayer(Random& random) const {
    return AnyLayer(GetRandomCell(random), random);
}

VoxelLayer* VoxelTerrain3D::GetRandomLayer(Random& random, int x, int y, int distance) const {
    return AnyLayer(FindFromAnywhere(*this, random, x, y, distance, distance, AcceptAny), random);
}

VoxelLayer* VoxelTerrain3D::GetRandomLayerByPos(Random& random, const Vector3& pos, float radius) const {
    int x, y;
    WorldPosToVoxel(pos.X, pos.Y, x, y);
    const int size = TruncateTo<int>(radius / gridCellSize_);
    VoxelLayer* found = nullptr;
    FindFromAnywhere(*this, random, x, y, size, size, [&](const VoxelCell& cell) {
        found = cell.GetLayerByAltitude(pos.Z);
        return found != nullptr;
    });
    return found;
}

Vector3 VoxelTerrain3D::GetUpwardRandomPos(const VoxelLayer& src, Random& random) const {
    const auto place = [&](int index) {
        return static_cast<float>(random.NextDouble()) * gridCellSize_ +
               gridCellSize_ * static_cast<float>(index);
    };
    const float x = place(src.X());
    const float y = place(src.Y());
    return {x, y, src.Upward()};
}

}  // namespace Varnis::Voxel::Data
