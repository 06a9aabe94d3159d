#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"
#include "framework/core/collections/Visitors.h"
#include "framework/voxel/terrain/ITerrain.h"

namespace Varnis::Voxel::Data {

class IVoxelMapNode;
class VoxelCell;
class VoxelTerrain3D;

// A slab of ground, from its underside to the surface on which bodies walk, and the free space above it.
//
// A layer is linked to the layers of the cells around it that are at most one step higher or lower. A link
// only tells the direction; the heights tell which layer of that cell it leads to.
class VoxelLayer final : public Geometry::Terrain::ITerrainBlock {
public:
    // A neighbouring cell, and the bit that stands for it among the links.
    struct Next {
        int ox;
        int oy;
        std::uint8_t flag;
    };
    // The order in which neighbours are looked at.
    static constexpr Next NEXT_INDEX_TABLE[] = {{-1, -1, 1}, {0, -1, 2},  {1, -1, 4}, {-1, 0, 8},
                                                {1, 0, 16},  {-1, 1, 32}, {0, 1, 64}, {1, 1, 128}};
    static constexpr Next NEXT_CROSS_INDEX_TABLE[] = {{0, -1, 2}, {-1, 0, 8}, {1, 0, 16}, {0, 1, 64}};

    VoxelLayer(int layer, std::uint32_t color, float upward, float downward) noexcept
        : upward_(upward), downward_(downward), color_(color), layer_(static_cast<std::uint8_t>(layer)) {}

    // The node of a path finder to which the layer belongs. The path finder sets it, and clears it when it is
    // destroyed.
    IVoxelMapNode* MapNode = nullptr;

    // The number of the layer in its cell; 0 is the ground.
    int Layer() const noexcept { return layer_; }
    // 0xAARRGGBB
    std::uint32_t Color() const noexcept { return color_; }
    VoxelCell& OwnerCell() const noexcept;
    int X() const noexcept;
    int Y() const noexcept;
    // The next layer of the cell, up or down. Null at its end.
    VoxelLayer* UpLayer() const noexcept;
    VoxelLayer* DownLayer() const noexcept;

    Geometry::Vector3 UpwardCenterPos() const override;
    float Top() const override;
    float Upward() const override { return upward_; }
    float Downward() const override { return downward_; }
    float Height() const override { return upward_ - downward_; }
    bool IsPlane() const override { return upward_ == downward_; }

    // The box of the slab, and the same with the space above it.
    Geometry::BoundingBox GetBlockBoundingBox() const;
    Geometry::BoundingBox GetFullBoundingBox() const;

    // Whether a body at `pos` has room here, if it may climb one step. Its height is then corrected: up to
    // the surface, or down below what hangs over it. Without `height`, the body fits everywhere.
    bool TryTouchMoveTo(Geometry::Vector3& pos, float height, float step) const noexcept;
    bool TryTouchMoveTo(Geometry::Vector3& pos, float step) const noexcept;

    // ---- Links

    std::uint8_t NextFlags() const noexcept { return nextFlags_; }
    bool HasNext() const noexcept { return nextFlags_ != 0; }
    int GetNextNodeCount() const noexcept { return std::popcount(nextFlags_); }
    // The linked layer in the cell at this offset, where `ox` and `oy` are -1, 0 or 1. Null if there is none.
    VoxelLayer* GetNextNode(int ox, int oy) const noexcept;
    bool ContainsNextNode(const VoxelLayer& next) const noexcept;
    // The larger one of the distances in cells along X and along Y.
    int GetMaxDistance(const VoxelLayer& next) const noexcept;

    template <class Visitor>
    bool ForEachNextNodes(Visitor action) const {
        return VisitNext(NEXT_INDEX_TABLE, action);
    }
    // Leaves out the links across a corner.
    template <class Visitor>
    bool ForEachNextCrossNodes(Visitor action) const {
        return VisitNext(NEXT_CROSS_INDEX_TABLE, action);
    }
    // Calls action(ox, oy, cell) for the cells around, linked or not.
    template <class Visitor>
    bool ForEachNearCell(Visitor action) const;

    // The Try functions set and remove the link between two layers of neighbouring cells, in both directions;
    // the Test functions tell whether they would. If the step is too high, a new link leads nowhere.
    bool TestLinkNextNode(const VoxelLayer& next) const noexcept;
    bool TryLinkNextNode(VoxelLayer& next) noexcept;
    bool TestUnlinkNextNode(const VoxelLayer& next) const noexcept;
    bool TryUnlinkNextNode(VoxelLayer& next) noexcept;

private:
    friend class VoxelTerrain3D;

    static std::uint8_t FlagOf(int ox, int oy) noexcept;
    bool IsNear(const VoxelLayer& next) const noexcept;
    void SetLinks(VoxelLayer& next, bool linked) noexcept;
    template <class Table, class Visitor>
    bool VisitNext(const Table& table, Visitor& action) const;

    float upward_;
    float downward_;
    std::uint32_t color_;
    std::uint8_t nextFlags_ = 0;
    const std::uint8_t layer_;
};

// One column of a terrain with its layers, from the ground up. There is at least one, and at most 255.
//
// The layers lie in memory right after the cell, so that a whole column is read at once, and no pointers are
// needed between them. Only CellMemory makes cells.
class alignas(VoxelLayer) VoxelCell {
public:
    VoxelCell(const VoxelCell&) = delete;
    VoxelCell& operator=(const VoxelCell&) = delete;

    VoxelTerrain3D& Terrain() const noexcept { return terrain_; }
    int X() const noexcept { return x_; }
    int Y() const noexcept { return y_; }
    Geometry::Vector2 GetCenterPos() const noexcept;

    int LayerCount() const noexcept { return layerCount_; }
    std::span<VoxelLayer> Layers() const noexcept { return {First(), layerCount_}; }
    VoxelLayer& GroundLayer() const noexcept { return *First(); }
    VoxelLayer& TopLayer() const noexcept { return First()[layerCount_ - 1]; }
    // Raises IndexOutOfRangeException if there is no layer of that index.
    VoxelLayer& GetLayer(int layer) const;
    // Null if there is no layer of that index.
    VoxelLayer* TryGetLayer(int layer) const noexcept {
        return layer >= 0 && layer < layerCount_ ? First() + layer : nullptr;
    }

    // The layer that has this height between its underside and its top, or null. Where two layers meet, it is
    // the lower one.
    VoxelLayer* GetLayerByAltitude(float z) const noexcept;
    // The lowest layer whose surface is at most `step` away from `z`.
    VoxelLayer* GetLayerByStep(float z, float step) const noexcept;
    // The layer on which a thing stands, or above which it floats. Where two layers meet, it is the upper
    // one. A thing below the surface is lifted.
    VoxelLayer& GetLayerByObject(Geometry::Vector3& vector) const noexcept;
    // The layer with the nearest surface. Null if that is further away than `distance`.
    VoxelLayer* FindNearAltitude(float z, float distance) const noexcept;

    // The lowest layer on which the body has room, see VoxelLayer::TryTouchMoveTo.
    VoxelLayer* TryTouchMoveTo(Geometry::Vector3& pos, float height, float step) const noexcept;
    VoxelLayer* TryTouchMoveTo(Geometry::Vector3& pos, float step) const noexcept;

private:
    friend class CellMemory;
    friend class VoxelLayer;

    VoxelCell(VoxelTerrain3D& terrain, int x, int y) noexcept
        : terrain_(terrain), x_(static_cast<std::int16_t>(x)), y_(static_cast<std::int16_t>(y)) {}

    VoxelLayer* First() const noexcept {
        return reinterpret_cast<VoxelLayer*>(const_cast<VoxelCell*>(this) + 1);
    }

    VoxelTerrain3D& terrain_;
    const std::int16_t x_;
    const std::int16_t y_;
    std::uint8_t layerCount_ = 0;
};

// The memory for the cells of a terrain, and for the columns that find them: few large blocks, which grow
// with the terrain.
class CellMemory {
public:
    // Makes a cell, to which this many layers have to be added next, from the ground up. Raises
    // InvalidDataException if no cell can have that many.
    VoxelCell& AddCell(VoxelTerrain3D& terrain, int x, int y, int layerCount) {
        if (layerCount < 1 || layerCount > kMostLayers) RefuseCount(x, y, layerCount);
        const auto layers = static_cast<std::size_t>(layerCount);
        return *::new (Take(sizeof(VoxelCell) + layers * sizeof(VoxelLayer))) VoxelCell(terrain, x, y);
    }
    void AddLayer(VoxelCell& cell, std::uint32_t color, float upward, float downward) noexcept {
        std::construct_at(cell.First() + cell.layerCount_, cell.layerCount_, color, upward, downward);
        ++cell.layerCount_;
    }
    // Makes room for this many cells, all null.
    VoxelCell** AddColumn(int cellCount) {
        const auto count = static_cast<std::size_t>(cellCount);
        auto* const column = reinterpret_cast<VoxelCell**>(Take(count * sizeof(VoxelCell*)));
        std::uninitialized_value_construct_n(column, count);
        return column;
    }

    // How many bytes are in use.
    std::size_t Size() const noexcept { return size_ - left_; }

private:
    struct Free {
        void operator()(std::byte* block) const noexcept;
    };

    // Layers are counted by a byte.
    static constexpr int kMostLayers = 255;
    [[noreturn]] static void RefuseCount(int x, int y, int layerCount);

    std::byte* Take(std::size_t size) {
        if (size > left_) Grow(size);
        left_ -= size;
        return std::exchange(next_, next_ + size);
    }
    // Begins a block with room for at least `size` bytes.
    void Grow(std::size_t size);

    std::vector<std::unique_ptr<std::byte[], Free>> blocks_;
    std::byte* next_ = nullptr;
    std::size_t left_ = 0;
    std::size_t size_ = 0;
};

// ---- Short functions that run all the time

inline VoxelCell& VoxelLayer::OwnerCell() const noexcept {
    return reinterpret_cast<VoxelCell*>(const_cast<VoxelLayer*>(this) - layer_)[-1];
}
inline int VoxelLayer::X() const noexcept {
    return OwnerCell().X();
}
inline int VoxelLayer::Y() const noexcept {
    return OwnerCell().Y();
}
inline VoxelLayer* VoxelLayer::UpLayer() const noexcept {
    return OwnerCell().TryGetLayer(layer_ + 1);
}
inline VoxelLayer* VoxelLayer::DownLayer() const noexcept {
    return OwnerCell().TryGetLayer(layer_ - 1);
}
inline float VoxelLayer::Top() const {
    return layer_ + 1 < OwnerCell().LayerCount() ? this[1].downward_ : std::numeric_limits<float>::max();
}
inline std::uint8_t VoxelLayer::FlagOf(int ox, int oy) noexcept {
    constexpr std::uint8_t flags[3][3] = {{1, 2, 4}, {8, 0, 16}, {32, 64, 128}};
    return flags[oy + 1][ox + 1];
}

template <class Table, class Visitor>
bool VoxelLayer::VisitNext(const Table& table, Visitor& action) const {
    for (const Next& next : table) {
        if ((nextFlags_ & next.flag) == 0) continue;
        VoxelLayer* const layer = GetNextNode(next.ox, next.oy);
        if (layer != nullptr && StopsAt(action, *layer)) return true;
    }
    return false;
}

}  // namespace Varnis::Voxel::Data
