#include "framework/voxel/paths/SpaceAstarGenerator.h"

#include <ranges>

#include "framework/core/util/Format.h"

namespace Varnis::Voxel::Data::PathFinder {

std::string SpaceAstarGenerator::SpaceInfo::ToString() const {
    return root != nullptr ? Format("Space:{0},{1}", root->X(), root->Y()) : "Space";
}

SpaceAstarGenerator::SpaceAstarGenerator(const VoxelTerrain3D& terrain, Concurrent::IRangeValue* progress)
    : terrain_(terrain),
      firstLayers_(terrain.XCount(), terrain.YCount()),
      spaceOf_(static_cast<std::size_t>(terrain.TotalLayerCount()), -1) {
    if (progress != nullptr) progress->Reset(terrain.TotalLayerCount());
    int layerCount = 0;
    for (int y = 0; y < terrain.YCount(); ++y) {
        for (int x = 0; x < terrain.XCount(); ++x) {
            const VoxelCell* const cell = terrain.GetVoxelCell(x, y);
            if (cell == nullptr) continue;
            firstLayers_(x, y) = layerCount;
            layerCount += cell->LayerCount();
            for (VoxelLayer& layer : std::views::reverse(cell->Layers())) {
                if (!terrain.IsWalkable(layer)) continue;
                spaceOf_[IndexOf(layer)] = static_cast<std::int32_t>(spaces_.size());
                spaces_.push_back({&layer, 1, 1});
            }
        }
    }
    for (std::size_t i = 0; i < spaces_.size(); ++i) {
        if (spaces_[i].root != nullptr) Grow(static_cast<int>(i));
        if (progress != nullptr) progress->Add(1);
    }
    if (progress != nullptr) progress->SetValue(terrain.TotalLayerCount());
}

VoxelLayer& SpaceAstarGenerator::LayerAt(int space, int x, int y) const {
    const VoxelLayer& root = *spaces_[static_cast<std::size_t>(space)].root;
    const VoxelCell& cell = *terrain_.GetVoxelCell(root.X() + x, root.Y() + y);
    for (VoxelLayer& layer : cell.Layers())
        if (GetSpace(layer) == space) return layer;
    Throw<InvalidOperationException>("A space has a hole.");
}

void SpaceAstarGenerator::Grow(int space) {
    const SpaceInfo& info = spaces_[static_cast<std::size_t>(space)];
    for (;;) {
        // The shorter side comes first. If it cannot grow, the other one does not either.
        const bool isRight = info.xcount <= info.ycount;
        if (!Eat(space, isRight)) return;
        Eat(space, !isRight);
    }
}

bool SpaceAstarGenerator::Eat(int space, bool isRight) {
    SpaceInfo& info = spaces_[static_cast<std::size_t>(space)];
    const int length = isRight ? info.ycount : info.xcount;
    // `along` counts along the border, `out` away from the space.
    const auto next = [isRight](const VoxelLayer& layer, int along, int out) {
        return isRight ? layer.GetNextNode(out, along) : layer.GetNextNode(along, out);
    };
    border_.clear();
    food_.clear();
    for (int i = 0; i < length; ++i) {
        VoxelLayer& layer = isRight ? LayerAt(space, info.xcount - 1, i) : LayerAt(space, i, info.ycount - 1);
        VoxelLayer* const food = next(layer, 0, 1);
        if (food == nullptr || GetSpace(*food) < 0) return false;
        const SpaceInfo& its = spaces_[static_cast<std::size_t>(GetSpace(*food))];
        if (its.xcount * its.ycount > 1) return false;
        if (i > 0 && next(*food_.back(), 1, 0) != food) return false;
        border_.push_back(&layer);
        food_.push_back(food);
    }
    // A single layer is linked to the next one already, and that is enough.
    for (int i = 0; length > 1 && i < length; ++i)
        for (int j = std::max(i - 1, 0); j <= std::min(i + 1, length - 1); ++j)
            if (next(*food_[static_cast<std::size_t>(i)], j - i, -1) != border_[static_cast<std::size_t>(j)])
                return false;

    for (const VoxelLayer* const food : food_) {
        std::int32_t& owner = spaceOf_[IndexOf(*food)];
        spaces_[static_cast<std::size_t>(owner)].root = nullptr;
        owner = space;
    }
    ++(isRight ? info.xcount : info.ycount);
    return true;
}

}  // namespace Varnis::Voxel::Data::PathFinder
