#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/core/collections/ArrayND.h"
#include "framework/core/threading/AtomicRangeValue.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Varnis::Voxel::Data::PathFinder {

// Divides the layers on which one can walk into spaces: rectangles of cells with one layer in each, where all
// neighbours are linked. Each space begins as a single layer. One after the other, they grow to the right and
// to the bottom, about as wide as high, by whole columns and rows of layers that are still single.
class SpaceAstarGenerator {
public:
    struct SpaceInfo {
        // The layer with the lowest X and Y. Null if another space has taken it.
        VoxelLayer* root;
        std::int16_t xcount;
        std::int16_t ycount;

        std::string ToString() const;
    };

    // `progress` may be null. It counts the layers.
    explicit SpaceAstarGenerator(const VoxelTerrain3D& terrain, Concurrent::IRangeValue* progress = nullptr);

    // Sorted by Y, then by X, then from the top of a cell down.
    const std::vector<SpaceInfo>& Spaces() const noexcept { return spaces_; }
    // The index of the space that contains the layer, or -1.
    int GetSpace(const VoxelLayer& layer) const { return spaceOf_[IndexOf(layer)]; }
    // The layer of a space that is `x` and `y` cells away from its root.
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
    // For each cell, the number of its ground layer among all layers of the terrain.
    Array2D<std::int32_t> firstLayers_;
    std::vector<std::int32_t> spaceOf_;
    // The old and the new border of a space that grows.
    std::vector<VoxelLayer*> border_;
    std::vector<VoxelLayer*> food_;
};

}  // namespace Varnis::Voxel::Data::PathFinder
