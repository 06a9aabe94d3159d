#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/DataUtil.h"
#include "base/geometry/numbers/Numbers.h"
#include "framework/core/base/Ref.h"
#include "framework/core/base/Throw.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/Visitors.h"
#include "framework/core/components/BitSet.h"
#include "framework/core/threading/AtomicRangeValue.h"
#include "framework/core/util/Random.h"
#include "framework/io/stream/InputStream.h"
#include "framework/io/stream/OutputStream.h"
#include "framework/spatial/space/GridMatrix.h"
#include "framework/voxel/Terrain.schema.h"
#include "framework/voxel/terrain/ITerrain.h"
#include "framework/voxel/terrain/VoxelCell.h"

namespace Varnis::Voxel::Data {

// The cells of a terrain by X and Y; null where there is none. GridMatrix can use this as a matrix.
class CellGrid {
public:
    CellGrid() = default;
    CellGrid(int xCount, int yCount) : columns_(static_cast<std::size_t>(xCount)), yCount_(yCount) {}
    // All columns have to be set before a cell is looked for.
    void SetColumn(int x, VoxelCell** cells) { columns_[static_cast<std::size_t>(x)] = cells; }

    int Length(std::size_t dimension) const noexcept {
        return dimension == 0 ? static_cast<int>(columns_.size()) : yCount_;
    }
    VoxelCell*& operator()(int x, int y) const noexcept { return columns_[static_cast<std::size_t>(x)][y]; }

private:
    std::vector<VoxelCell**> columns_;
    int yCount_ = 0;
};

// As CellGrid, for walks that have to notice where no cell is. GridMatrix would leave out such places.
class CellPlaces {
public:
    struct Place {
        VoxelCell* cell = nullptr;
    };
    explicit CellPlaces(const CellGrid& cells) : cells_(cells) {}

    int Length(std::size_t dimension) const noexcept { return cells_.Length(dimension); }
    // Valid until the next call.
    Place& operator()(int x, int y) noexcept {
        place_.cell = cells_(x, y);
        return place_;
    }

private:
    const CellGrid& cells_;
    Place place_;
};

// A landscape of square cells, each a column of layers on which one can walk: the ground, a bridge, a roof.
// It does not change, apart from its links and from the MapNode of its layers.
//
// Positions outside of the grid have no cell. Positions are rounded toward zero, so the first cell also
// covers those up to one cell before the origin.
//
// Only one thread may change a terrain; any number of threads may read it.
class VoxelTerrain3D : public Geometry::Terrain::ITerrain {
public:
    static constexpr std::string_view FILE_EXT = ".voxt";
    static constexpr std::string_view FILE_HEAD = "VOXT";

    // The most cells on a side, since coordinates have 16 bits, and the most cells in all.
    static constexpr int MaxLength = 32767;
    static constexpr int MaxPlaces = 1 << 24;
    // Raises ArgumentException if no terrain can have this size.
    static void CheckSize(float cellSize, int xCount, int yCount);

    // Builds a terrain. `cfg` is kept and shared. The heights in `data` are clipped and thickened in place,
    // so a source that is used twice needs a copy. `progress` may be null; it counts two steps for each
    // place.
    VoxelTerrain3D(VoxelTerrainData& data, Ref<VoxelBuildConfig> cfg,
                   Concurrent::IRangeValue* progress = nullptr);
    // Reads what Save has written.
    explicit VoxelTerrain3D(IO::InputStream& inputT);
    void Save(IO::OutputStream& outputT) const;

    VoxelTerrain3D(const VoxelTerrain3D&) = delete;
    VoxelTerrain3D& operator=(const VoxelTerrain3D&) = delete;

    // "Size=8,8 : CellSize=1 : TotalCell=64 : TotalLayer=70 : StepIntercept=1"
    virtual std::string ToString() const;

    float GridCellSize() const override { return gridCellSize_; }
    float GridCellRadius() const noexcept { return gridCellSize_ / 2; }
    float StepIntercept() const override { return cfg_->StepIntercept; }
    int XCount() const noexcept { return cells_.Length(0); }
    int YCount() const noexcept { return cells_.Length(1); }
    float TotalSizeX() const override { return gridCellSize_ * static_cast<float>(XCount()); }
    float TotalSizeY() const override { return gridCellSize_ * static_cast<float>(YCount()); }
    float ResourceStartX() const override { return resourceStartX_; }
    float ResourceStartY() const override { return resourceStartY_; }
    int TotalLayerCount() const noexcept { return totalLayerCount_; }
    int TotalCellCount() const noexcept { return totalCellCount_; }
    const Geometry::BoundingBox& AABB() const noexcept { return aabb_; }
    const Ref<VoxelBuildConfig>& BuildConfig() const noexcept { return cfg_; }
    // Whether the terrain is packed when it is saved.
    bool IsGZip() const noexcept;
    void SetIsGZip(bool isGZip) noexcept;
    // How many bytes the cells and layers take, with the grid that finds them.
    std::size_t MemorySize() const noexcept { return memory_.Size(); }

    virtual bool IsWalkable(const VoxelLayer& layer) const { return cfg_->IsWalkableColor(layer.Color()); }

    // ---- Places

    void WorldPosToVoxel(float x, float y, int& bx, int& by) const noexcept {
        bx = TruncateTo<int>(x / gridCellSize_);
        by = TruncateTo<int>(y / gridCellSize_);
    }
    // Rounds up to whole cells.
    void WorldSizeToVoxel(float radius, int& size) const noexcept;
    // Moves a place into the grid. Returns whether it lay outside.
    bool TryClampVoxelPos(int& x, int& y) const noexcept;

    // ---- Cells and layers. Null if there is none.

    VoxelCell* GetVoxelCell(int x, int y) const noexcept {
        return x >= 0 && y >= 0 && x < XCount() && y < YCount() ? cells_(x, y) : nullptr;
    }
    VoxelLayer* GetVoxelLayer(int x, int y, int layer) const noexcept {
        const VoxelCell* const cell = GetVoxelCell(x, y);
        return cell != nullptr ? cell->TryGetLayer(layer) : nullptr;
    }
    // With `ground`, returns the lowest layer if none has this height.
    VoxelLayer* GetVoxelLayerByAltitude(int x, int y, float z, bool ground = false) const noexcept;
    VoxelLayer* GetVoxelLayerByPos(const Geometry::Vector3& pos, bool ground = false) const override;
    VoxelLayer* GetVoxelLayerByObject(Geometry::Vector3& pos) const override;

    // The layer that one can step to, whether it is linked or not.
    VoxelLayer* GetNextStep(const VoxelLayer& current, int ox, int oy) const noexcept {
        const VoxelCell& cell = current.OwnerCell();
        const VoxelCell* const target = GetVoxelCell(cell.X() + ox, cell.Y() + oy);
        return target != nullptr ? GetNextStep(current, *target) : nullptr;
    }
    VoxelLayer* GetNextStep(const VoxelLayer& current, const VoxelCell& target) const noexcept {
        return target.GetLayerByStep(current.Upward(), StepIntercept());
    }

    // The layers of a rectangle of w × h cells. `start` has the lowest X and Y, and each layer is linked to
    // the one before it. Empty if one of the links is missing.
    Array2D<VoxelLayer*> GetVoxelLayersPlane(VoxelLayer& start, int w, int h) const;

    // ---- Random cells and layers

    VoxelCell* GetRandomCell(Random& random) const;
    VoxelLayer* GetRandomLayer(Random& random) const;
    // Looks in a square of `distance` cells on each side, of which (x, y) is the lowest corner.
    VoxelLayer* GetRandomLayer(Random& random, int x, int y, int distance) const;
    // Looks in a square whose sides are `radius` long, at the height of `pos`, which lies in the lowest
    // corner.
    VoxelLayer* GetRandomLayerByPos(Random& random, const Geometry::Vector3& pos, float radius) const;
    Geometry::Vector3 GetUpwardRandomPos(const VoxelLayer& src, Random& random) const;

    // ---- All cells and layers. An action that returns true ends the walk, which then returns that cell or
    // layer.

    // Goes from the last X and Y to the first.
    template <class Visitor>
    VoxelCell* ForEachCells(Visitor action) const {
        for (int x = XCount() - 1; x >= 0; --x)
            for (int y = YCount() - 1; y >= 0; --y)
                if (VoxelCell* const cell = cells_(x, y); cell != nullptr && StopsAt(action, *cell))
                    return cell;
        return nullptr;
    }
    template <class Visitor>
    VoxelLayer* ForEachLayers(Visitor action) const {
        VoxelLayer* found = nullptr;
        ForEachCells([&](const VoxelCell& cell) {
            for (VoxelLayer& layer : cell.Layers()) {
                if (!StopsAt(action, layer)) continue;
                found = &layer;
                return true;
            }
            return false;
        });
        return found;
    }
    // Goes from the first X and Y to the last, both included.
    template <class Visitor>
    VoxelCell* ForEachCellsRect(int x1, int y1, int x2, int y2, Visitor action) const {
        x2 = std::min(x2, XCount() - 1);
        y2 = std::min(y2, YCount() - 1);
        for (int x = std::max(x1, 0); x <= x2; ++x)
            for (int y = std::max(y1, 0); y <= y2; ++y)
                if (VoxelCell* const cell = cells_(x, y); cell != nullptr && StopsAt(action, *cell))
                    return cell;
        return nullptr;
    }
    template <class Visitor>
    VoxelCell* ForEachCellsRectF(float x1, float y1, float x2, float y2, Visitor action) const {
        int left, top, right, bottom;
        WorldPosToVoxel(x1, y1, left, top);
        WorldPosToVoxel(x2, y2, right, bottom);
        return ForEachCellsRect(left, top, right, bottom, std::move(action));
    }
    // Goes along a ray, see GridMatrix. Calls action(cell, x, y, px, py).
    template <class Visitor>
    VoxelCell* ForEachCellsRayStepPloar(float x0, float y0, float dir, float len, Visitor action,
                                        bool breakOutBounds) const {
        VoxelCell** const found = Space::GridMatrix::ForEachCellsRayStepPloar(
            cells_, x0, y0, dir, len, gridCellSize_,
            [&](VoxelCell* cell, int x, int y, float px, float py) {
                return StopsAt(action, *cell, x, y, px, py);
            },
            breakOutBounds);
        return found != nullptr ? *found : nullptr;
    }
    template <class Visitor>
    VoxelCell* ForEachCellsRayStep(float x0, float y0, float x1, float y1, Visitor action,
                                   bool breakOutBounds) const {
        return ForEachCellsRayStepPloar(x0, y0, CMath::GetDegree(x0, y0, x1, y1),
                                        CMath::GetDistance(x0, y0, x1, y1), std::move(action),
                                        breakOutBounds);
    }
    // Calls action(layers, first cell) for each square of slice × slice cells, also for those without layers,
    // and for those that begin where the grid ends.
    template <class Visitor>
    void ForEachChunkLayers(Visitor action, int slice) const {
        Geometry::DataUtil::FoeEachSlice(
            Geometry::Size2D(XCount(), YCount()), slice, [&](const Geometry::Location2D& first) {
                std::vector<VoxelLayer*> layers;
                for (int x = slice - 1; x >= 0; --x)
                    for (int y = slice - 1; y >= 0; --y)
                        if (const VoxelCell* const cell = GetVoxelCell(first.X + x, first.Y + y))
                            for (VoxelLayer& layer : cell->Layers()) layers.push_back(&layer);
                action(layers, first);
            });
    }

    // ---- Positions and moves, see ITerrain

    bool TryUpdatePos(Geometry::Vector3& pos, Geometry::Terrain::ITerrainBlock*& layer) const override;
    bool TryMoveTo(Geometry::Vector3& target, Geometry::Terrain::ITerrainBlock*& touchLayer) const override;
    bool TryIntersectMapByPos(const Geometry::Vector3& pos,
                              Geometry::Terrain::ITerrainBlock*& layer) const override;
    bool TryTestInAirByPos(const Geometry::Vector3& pos,
                           Geometry::Terrain::ITerrainBlock*& layer) const override;
    bool TryMoveSpellOnFloor(Geometry::Vector3& pos, Geometry::Terrain::ITerrainBlock*& layer,
                             float direction, float distance) const override;
    bool TryMoveSpellOnFloor(Geometry::Vector3& pos, Geometry::Terrain::ITerrainBlock*& layer,
                             const Geometry::Vector2& target) const override;

    // Lets a body walk straight from `pos` to `target`, cell by cell, and calls action(layer) for each layer
    // that it enters; `pos` is then where it got in. True if the body arrives. Otherwise `touched` is what
    // was in its way, also beside a corner that it passes, or null where the ground ends.
    template <class Visitor>
    bool WalkStraight(Geometry::Vector3& pos, const Geometry::Vector2& target, float height, Visitor action,
                      VoxelLayer*& touched) const {
        const float step = StepIntercept();
        const VoxelLayer* current = nullptr;
        touched = nullptr;
        CellPlaces places(cells_);
        const auto enter = [&](const CellPlaces::Place& at, int x, int y, float px, float py) {
            if (at.cell == nullptr) return true;
            Geometry::Vector3 place = pos;
            VoxelLayer* const layer = at.cell->TryTouchMoveTo(place, height, step);
            if (layer == nullptr) {
                touched = at.cell->GetLayerByAltitude(pos.Z);
                return true;
            }
            // The walk also offers cells beside a corner, and the cell that it comes from.
            if (CMath::CycDiv(px, gridCellSize_) != x || CMath::CycDiv(py, gridCellSize_) != y) return false;
            pos = {px, py, place.Z};
            if (std::exchange(current, layer) != layer) action(*layer);
            return false;
        };
        return Space::GridMatrix::ForEachCellsRayStepPloar(
                   places, pos.X, pos.Y, CMath::GetDegree(pos.X, pos.Y, target.X, target.Y),
                   CMath::GetDistance(pos.X, pos.Y, target.X, target.Y), gridCellSize_, enter,
                   true) == nullptr;
    }
    // As WalkStraight, from layer to layer. Calls action(cell, src, layer) for each layer but the first.
    // Returns what was in the way.
    template <class Visitor>
    VoxelLayer* ForEachMoveLinearTo2D(VoxelLayer& src, const Geometry::Vector3& srcP,
                                      const Geometry::Vector3& dstP, float height, Visitor action) const {
        Geometry::Vector3 pos = srcP;
        VoxelLayer* touched;
        const auto enter = [&](VoxelLayer& layer) {
            if (&layer != &src) action(layer.OwnerCell(), src, layer);
        };
        WalkStraight(pos, dstP, height, enter, touched);
        return touched;
    }
    template <class Visitor>
    VoxelLayer* ForEachMoveLinearTo2D(VoxelLayer& src, const VoxelLayer& dst, float height,
                                      Visitor action) const {
        return ForEachMoveLinearTo2D(src, src.UpwardCenterPos(), dst.UpwardCenterPos(), height,
                                     std::move(action));
    }

private:
    void SetGrid(float cellSize, int xCount, int yCount);
    void LoadBody(IO::InputStream& input);
    void LoadCell(IO::InputStream& input, int x, int y);
    void LoadLinks(IO::InputStream& input);
    void SaveBody(IO::OutputStream& output) const;
    // Call this when the cell has all its layers.
    void CountCell(const VoxelCell& cell) noexcept {
        ++totalCellCount_;
        totalLayerCount_ += cell.LayerCount();
        aabb_.Min.Z = std::min(aabb_.Min.Z, cell.GroundLayer().Downward());
        aabb_.Max.Z = std::max(aabb_.Max.Z, cell.TopLayer().Upward());
    }

    Ref<VoxelBuildConfig> cfg_;
    CellGrid cells_;
    CellMemory memory_;
    float gridCellSize_ = 1;
    float resourceStartX_ = 0;
    float resourceStartY_ = 0;
    int totalLayerCount_ = 0;
    int totalCellCount_ = 0;
    Geometry::BoundingBox aabb_;
    BitSet32 flags_;
};

template <class Visitor>
bool VoxelLayer::ForEachNearCell(Visitor action) const {
    for (const Next& next : NEXT_INDEX_TABLE) {
        VoxelCell* const cell = OwnerCell().Terrain().GetVoxelCell(X() + next.ox, Y() + next.oy);
        if (cell != nullptr && StopsAt(action, next.ox, next.oy, *cell)) return true;
    }
    return false;
}

}  // namespace Varnis::Voxel::Data
