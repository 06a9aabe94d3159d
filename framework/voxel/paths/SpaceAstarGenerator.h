#pragma once

#include <cstdint>
#include <vector>

#include "framework/core/collections/ArrayND.h"
#include "framework/core/threading/AtomicRangeValue.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Varnis::Voxel::Data::PathFinder {

// Divides the layers on which one can walk into spaces: rectangles of cells with one layer in each, all
// neighbours linked. Each begins as a single layer. In turn they grow to the right and to the bottom, about
// as wide as high, by whole columns and rows of layers that are still single.
class SpaceAstarGenerator {
public:
    struct SpaceInfo {
        // The one with the lowest x and y. Null when another space has taken it.
        VoxelLayer* root;
        std::int16_t xcount;
        std::int16_t ycount;
    };

    // `progress`, if there is one, counts the layers.
    explicit SpaceAstarGenerator(const VoxelTerrain3D& terrain, Concurrent::IRangeValue* progress = nullptr);

    // By y, then by x, then from the top of a cell down.
    const std::vector<SpaceInfo>& Spaces() const noexcept { return spaces_; }
    // The index of the space that has the layer; -1 for none.
    int GetSpace(const VoxelLayer& layer) const { return spaceOf_[IndexOf(layer)]; }
    // The layer that a space has so far from its root.
    VoxelLayer& LayerAt(int space, int x, int y) const;

private:
    std::size_t IndexOf(const VoxelLayer& layer) const {
        return static_cast<std::size_t>(firstLayers_(layer.X(), layer.Y()) + layer.Layer());
    }

    void Grow(int space);
    // Takes the layers next to one side of a space: the column on its right, or the row at its bottom.
    bool Eat(int space, bool isRight);

    const VoxelTerrain3D& terrain_;
    std::vector<SpaceInfo> spaces_;
    // The number of each cell's ground layer.
    Array2D<std::int32_t> firstLayers_;
    std::vector<std::int32_t> spaceOf_;
    // The old and the new border of a space that grows.
    std::vector<VoxelLayer*> border_;
    std::vector<VoxelLayer*> food_;
};

}  // namespace Varnis::Voxel::Data::PathFinder
