#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <utility>

#include "base/events/Event.h"
#include "base/geometry/BoundingBox.h"
#include "base/geometry/CMath.h"
#include "base/geometry/Location3D.h"
#include "base/geometry/Size3D.h"
#include "base/geometry/Vector3.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/base/Throw.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/Visitors.h"
#include "framework/core/util/Grids.h"
#include "framework/spatial/space/GridMatrix.h"

namespace Varnis::Space {

// A world of equal tiles, made by the user of a scroll view.
template <class T>
class IScrollMap {
public:
    virtual ~IScrollMap() = default;

    // Whether views may leave the world.
    virtual bool IsInfinity() const = 0;
    // Whether the world repeats after its last tile.
    virtual bool IsSycMap() const = 0;
    virtual Geometry::Vector3 GridSize() const = 0;
    // How many tiles there are along each axis. Views read this and the three values above only once.
    virtual Geometry::Size3D Length() const = 0;

    // Also called for places outside the world, unless the world repeats.
    virtual T GetMetaData(int x, int y, int z) = 0;
};

// A box that moves over a tiled world and keeps the tiles around it in a buffer of fixed size. Tiles are
// fetched when they come near, the first ones with the first move or visit. LookRangeScroll and KestromScroll
// differ in when the buffer follows.
//
// The map must outlive the view. Listeners and the map must not move the view.
template <class T>
class IScrollView : public Disposable {
public:
    // Raised with the view, and a tile with its place in the world. When a slot of the buffer is filled for
    // the first time, OnLeaveView is raised for an empty tile at (0, 0, 0).
    Event<IScrollView&, const T&, const Geometry::Location3D&> OnEnterView;
    Event<IScrollView&, const T&, const Geometry::Location3D&> OnLeaveView;

    IScrollMap<T>& Meta() const noexcept { return *meta_; }
    const Geometry::Vector3& GridSize() const noexcept { return gridSize_; }
    const Geometry::Vector3& ViewSize() const noexcept { return viewSize_; }
    // Along each axis: how many tiles the view can touch at most, and how many the buffer holds.
    Geometry::Size3D ViewCount() const noexcept { return {axes_[0].view, axes_[1].view, axes_[2].view}; }
    Geometry::Size3D BuffCount() const noexcept { return {axes_[0].buff, axes_[1].buff, axes_[2].buff}; }

    // The centre of the view.
    Geometry::Vector3 ViewPosition() const noexcept { return viewPos_ + viewSize_ / 2; }
    Geometry::BoundingBox ViewBounds() const noexcept { return {viewPos_, viewPos_ + viewSize_}; }
    virtual Geometry::Location3D CurrentViewLocatoin() const = 0;

    // Both keep the view within the world, unless the world is infinite. A position that is not finite is
    // ignored.
    void SetViewPos(const Geometry::Vector3& pos) { MoveViewPos(pos - viewSize_ / 2 - viewPos_); }
    void MoveViewPos(const Geometry::Vector3& offset) {
        Geometry::Vector3 moved = viewPos_ + offset;
        if (!std::isfinite(moved.X) || !std::isfinite(moved.Y) || !std::isfinite(moved.Z)) return;
        if (!isInfinite_) {
            const Geometry::Vector3 end = worldSize_ - viewSize_;
            moved = {std::min(std::max(moved.X, 0.0F), end.X), std::min(std::max(moved.Y, 0.0F), end.Y),
                     std::min(std::max(moved.Z, 0.0F), end.Z)};
        }
        const Geometry::Location3D from = TileAt(viewPos_);
        const Geometry::Location3D to = TileAt(moved);
        viewPos_ = moved;
        Refill({std::int64_t{to.X} - from.X, std::int64_t{to.Y} - from.Y, std::int64_t{to.Z} - from.Z});
    }

    // Returns the tile at a place in the world. False if it is not in the buffer.
    bool TryGetMapBuff(int x, int y, int z, T& data) const {
        const BuffT* const slot = SlotOf({x, y, z});
        data = slot == nullptr ? T() : slot->data;
        return slot != nullptr;
    }
    bool TryGetMapBuff(const Geometry::Location3D& loc, T& data) const {
        return TryGetMapBuff(loc.X, loc.Y, loc.Z, data);
    }
    bool TryGetMapBuffByPos(const Geometry::Vector3& pos, T& data) const {
        return TryGetMapBuff(TileAt(pos), data);
    }
    bool IsInView(int x, int y, int z) const { return SlotOf({x, y, z}) != nullptr; }
    bool IsInView(const Geometry::Location3D& loc) const { return SlotOf(loc) != nullptr; }

    // Calls action(data, x, y, z) for all tiles in the buffer, with their places in the buffer.
    template <class Visitor>
    void ForEachBuffer(Visitor action) {
        lazy_init();
        CUtils::ForEachArray3D(buff_,
                               [&](const BuffT& slot, int x, int y, int z) { action(slot.data, x, y, z); });
    }
    // Calls action(data, x, y, z) with the places of the tiles in the world, until it returns true.
    template <class Visitor>
    bool ForEachWorldBuffer(Visitor action) {
        lazy_init();
        return CUtils::ForEachArray3D(buff_, [&](const BuffT& slot, int, int, int) {
            return StopsAt(action, slot.data, slot.place.X, slot.place.Y, slot.place.Z);
        });
    }
    // Visits only the tiles that a box touches.
    template <class Visitor>
    bool ForEachWorldBuffer(const Geometry::BoundingBox& box, Visitor action) {
        lazy_init();
        // Only a box with a NaN differs from itself.
        if (box != box) return false;
        const Indices first = IndicesOf(TileAt(box.Min));
        const Indices last = IndicesOf(TileAt(box.Max));
        Indices begin;
        Indices end;
        for (std::size_t i = 0; i < axes_.size(); ++i) {
            begin[i] = axes_[i].OffsetOf(first[i]);
            end[i] = axes_[i].OffsetOf(std::int64_t{last[i]} + 1);
        }
        return CUtils::ForEach3D(begin[0], begin[1], begin[2], end[0], end[1], end[2], 1, 1, 1,
                                 [&](int x, int y, int z) {
                                     return StopsAt(action, SlotAt({x, y, z}).data, axes_[0].firstTile + x,
                                                    axes_[1].firstTile + y, axes_[2].firstTile + z);
                                 });
    }
    // Calls action(data, position) with the position of the tile's lowest corner relative to that of the
    // view.
    template <class Visitor>
    bool Visit(Visitor action) {
        return ForEachWorldBuffer([&](const T& data, int x, int y, int z) {
            return StopsAt(action, data,
                           gridSize_ * Geometry::Vector3(Geometry::Location3D(x, y, z)) - viewPos_);
        });
    }

    // Calls GridMatrix::TryRayCast3D for the tiles in the buffer.
    template <class Visitor>
    bool TryRayCastMap(const Geometry::RayCast& ray, Visitor action, T& result_touch) const {
        const auto lookup = [&](int x, int y, int z, T& data) { return TryGetMapBuff(x, y, z, data); };
        return GridMatrix::TryRayCast3D(lookup, gridSize_, ray, std::move(action), result_touch);
    }

protected:
    // Values along X, Y and Z.
    using Indices = std::array<int, 3>;
    using Shift = std::array<std::int64_t, 3>;

    struct Axis {
        // How many tiles the world has, the view can touch, and the buffer holds.
        int meta = 0;
        int view = 0;
        int buff = 0;
        // The buffer holds the tiles of the world from firstTile on. It is a ring that begins at firstSlot.
        int firstTile = 0;
        int firstSlot = 0;

        // The distance of a tile from the first one in the buffer, from 0 to `buff`.
        int OffsetOf(std::int64_t tile) const noexcept {
            return static_cast<int>(std::clamp<std::int64_t>(tile - firstTile, 0, buff));
        }
    };

    // `buffSize` is how many tiles the buffer holds along each axis besides those that the view can touch.
    // Raises ArgumentException for sizes that are negative or not finite, for tiles without a size, and for
    // more than 2^24 tiles.
    IScrollView(IScrollMap<T>& map, const Geometry::Vector3& viewSize, int buffSize)
        : meta_(&map),
          gridSize_(map.GridSize()),
          viewSize_(viewSize),
          isInfinite_(map.IsInfinity()),
          isCyclic_(map.IsSycMap()) {
        const Geometry::Size3D length = map.Length();
        worldSize_ = gridSize_ * Geometry::Vector3(length);
        axes_ = {MakeAxis(length.X, gridSize_.X, viewSize.X, buffSize),
                 MakeAxis(length.Y, gridSize_.Y, viewSize.Y, buffSize),
                 MakeAxis(length.Z, gridSize_.Z, viewSize.Z, buffSize)};
        const std::int64_t layer = std::int64_t{axes_[0].buff} * axes_[1].buff;
        if (layer > MaxTiles || layer * axes_[2].buff > MaxTiles) Throw<ArgumentException>();
        buff_ = Array3D<BuffT>(axes_[0].buff, axes_[1].buff, axes_[2].buff);
    }

    // Lets the buffer follow the view, which has moved by `tiles`. `lazyInit` is false if the buffer holds
    // nothing that can be kept.
    virtual void move(bool lazyInit, const Shift& tiles) = 0;

    // The tile under the view's lowest corner.
    Indices FirstTileOfView() const noexcept { return IndicesOf(TileAt(viewPos_)); }

    // Whether some tiles of the buffer remain after such a move.
    bool IsWithinBuffer(const Shift& tiles) const noexcept {
        for (std::size_t i = 0; i < axes_.size(); ++i)
            if (std::abs(tiles[i]) >= axes_[i].buff) return false;
        return true;
    }

    // Moves the ring along one axis, and fetches the tiles at its end. The axis has its new firstTile
    // already.
    void MoveBuffer(std::size_t axis, int tiles) {
        Axis& moved = axes_[axis];
        moved.firstSlot = CMath::CycNum(moved.firstSlot, tiles, moved.buff);
        for (int i = 0; i < std::abs(tiles); ++i) {
            Indices begin{};
            Indices end = buff_.Lengths();
            begin[axis] = tiles > 0 ? moved.buff - 1 - i : i;
            end[axis] = begin[axis] + 1;
            Fill(begin, end);
        }
    }
    void FillAll() { Fill({}, buff_.Lengths()); }

    int cyc_meta(int v, int add, int total) const noexcept {
        return isCyclic_ ? CMath::CycNum(v, add, total) : v + add;
    }

    void Disposing() override {
        if (!OnLeaveView.IsEmpty())
            for (const BuffT& slot : buff_) OnLeaveView(*this, slot.data, slot.place);
        OnEnterView.Clear();
        OnLeaveView.Clear();
    }

    std::array<Axis, 3> axes_;

private:
    static constexpr std::int64_t MaxTiles = 1 << 24;

    // One place of the buffer, with the tile that it holds.
    struct BuffT {
        bool dummy = true;
        Geometry::Location3D place;
        T data{};
    };

    static Axis MakeAxis(int length, float gridSize, float viewSize, int buffSize) {
        const bool isSound = length >= 0 && std::isfinite(gridSize) && gridSize > 0 &&
                             std::isfinite(viewSize) && viewSize >= 0;
        if (!isSound) Throw<ArgumentException>();
        const float viewed = std::ceil(viewSize / gridSize) + 1;
        if (viewed > MaxTiles) Throw<ArgumentException>();
        Axis axis;
        axis.meta = length;
        axis.view = static_cast<int>(viewed);
        axis.buff = static_cast<int>(std::min<std::int64_t>(std::int64_t{axis.view} + buffSize, length));
        return axis;
    }

    static Indices IndicesOf(const Geometry::Location3D& place) noexcept {
        return {place.X, place.Y, place.Z};
    }
    Geometry::Location3D TileAt(const Geometry::Vector3& position) const noexcept {
        return {CMath::CycDiv(position.X, gridSize_.X), CMath::CycDiv(position.Y, gridSize_.Y),
                CMath::CycDiv(position.Z, gridSize_.Z)};
    }

    // The slot at a distance from the first tile of the buffer.
    BuffT& SlotAt(const Indices& offset) {
        const auto index = [&](std::size_t i) {
            return CMath::CycNum(axes_[i].firstSlot, offset[i], axes_[i].buff);
        };
        return buff_(index(0), index(1), index(2));
    }
    // Null if the tile is not in the buffer.
    const BuffT* SlotOf(const Geometry::Location3D& tile) const {
        const Indices place = IndicesOf(tile);
        Indices slot;
        for (std::size_t i = 0; i < axes_.size(); ++i) {
            const std::int64_t offset = std::int64_t{place[i]} - axes_[i].firstTile;
            if (offset < 0 || offset >= axes_[i].buff) return nullptr;
            slot[i] = CMath::CycNum(axes_[i].firstSlot, static_cast<int>(offset), axes_[i].buff);
        }
        const BuffT& found = buff_(slot[0], slot[1], slot[2]);
        return found.dummy ? nullptr : &found;
    }

    void lazy_init() {
        if (!lazyInit_) Refill({});
    }
    // After an error, the next move fetches all tiles.
    void Refill(const Shift& tiles) {
        const bool isFilled = std::exchange(lazyInit_, true);
        try {
            move(isFilled, tiles);
        } catch (...) {
            lazyInit_ = false;
            throw;
        }
    }

    // Fetches the tiles between two distances from the first one.
    void Fill(const Indices& begin, const Indices& end) {
        CUtils::ForEach3D(begin[0], begin[1], begin[2], end[0], end[1], end[2], 1, 1, 1,
                          [&](int x, int y, int z) {
                              TryFillBuff({cyc_meta(axes_[0].firstTile, x, axes_[0].meta),
                                           cyc_meta(axes_[1].firstTile, y, axes_[1].meta),
                                           cyc_meta(axes_[2].firstTile, z, axes_[2].meta)},
                                          SlotAt({x, y, z}));
                          });
    }
    void TryFillBuff(const Geometry::Location3D& place, BuffT& slot) {
        T data = meta_->GetMetaData(place.X, place.Y, place.Z);
        if (!slot.dummy && slot.place == place) return;
        const BuffT old = std::exchange(slot, BuffT{false, place, std::move(data)});
        OnLeaveView(*this, old.data, old.place);
        OnEnterView(*this, slot.data, slot.place);
    }

    IScrollMap<T>* meta_;
    Geometry::Vector3 gridSize_;
    Geometry::Vector3 viewSize_;
    Geometry::Vector3 worldSize_;
    // The lowest corner of the view.
    Geometry::Vector3 viewPos_;
    bool isInfinite_;
    bool isCyclic_;
    bool lazyInit_ = false;
    Array3D<BuffT> buff_;
};

}  // namespace Varnis::Space
