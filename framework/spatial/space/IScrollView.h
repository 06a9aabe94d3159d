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
    // Whether the world begins again behind its last tile.
    virtual bool IsSycMap() const = 0;
    virtual Geometry::Vector3 GridSize() const = 0;
    // How many tiles there are. Views read these four once.
    virtual Geometry::Size3D Length() const = 0;

    // Also asked for places outside a world that does not begin again.
    virtual T GetMetaData(int x, int y, int z) = 0;
};

// A box that moves over a tiled world and keeps the tiles around it at hand, in a buffer of fixed size. Tiles
// are fetched when they come near; nothing is before the first move or walk. LookRangeScroll and
// KestromScroll differ in when the buffer follows.
//
// The map must outlive the view. Listeners and the map must not move it.
template <class T>
class IScrollView : public Disposable {
public:
    // The view, and a tile with its place in the world. The first time that a place in the buffer is filled,
    // an empty tile at (0, 0, 0) leaves it.
    Event<IScrollView&, const T&, const Geometry::Location3D&> OnEnterView;
    Event<IScrollView&, const T&, const Geometry::Location3D&> OnLeaveView;

    IScrollMap<T>& Meta() const noexcept { return *meta_; }
    const Geometry::Vector3& GridSize() const noexcept { return gridSize_; }
    const Geometry::Vector3& ViewSize() const noexcept { return viewSize_; }
    // How many tiles the view can touch, and how many are kept.
    Geometry::Size3D ViewCount() const noexcept { return {axes_[0].view, axes_[1].view, axes_[2].view}; }
    Geometry::Size3D BuffCount() const noexcept { return {axes_[0].buff, axes_[1].buff, axes_[2].buff}; }

    // The centre of the view.
    Geometry::Vector3 ViewPosition() const noexcept { return viewPos_ + viewSize_ / 2; }
    Geometry::BoundingBox ViewBounds() const noexcept { return {viewPos_, viewPos_ + viewSize_}; }
    virtual Geometry::Location3D CurrentViewLocatoin() const = 0;

    // Within the borders of the world, unless it has none. A move that is not finite is ignored.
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

    // The tile at a place of the world. False when it is not in the buffer.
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

    // Calls action(data, x, y, z) for all that is in the buffer: with places in the buffer itself,
    template <class Visitor>
    void ForEachBuffer(Visitor action) {
        lazy_init();
        CUtils::ForEachArray3D(buff_,
                               [&](const BuffT& slot, int x, int y, int z) { action(slot.data, x, y, z); });
    }
    // or with places in the world, until it answers true.
    template <class Visitor>
    bool ForEachWorldBuffer(Visitor action) {
        lazy_init();
        return CUtils::ForEachArray3D(buff_, [&](const BuffT& slot, int, int, int) {
            return StopsAt(action, slot.data, slot.place.X, slot.place.Y, slot.place.Z);
        });
    }
    // Only the tiles that a box touches.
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
    // Calls action(data, position) with the tile's lowest corner as seen from that of the view.
    template <class Visitor>
    bool Visit(Visitor action) {
        return ForEachWorldBuffer([&](const T& data, int x, int y, int z) {
            return StopsAt(action, data,
                           gridSize_ * Geometry::Vector3(Geometry::Location3D(x, y, z)) - viewPos_);
        });
    }

    // GridMatrix::TryRayCast3D over the tiles in the buffer.
    template <class Visitor>
    bool TryRayCastMap(const Geometry::RayCast& ray, Visitor action, T& result_touch) const {
        const auto lookup = [&](int x, int y, int z, T& data) { return TryGetMapBuff(x, y, z, data); };
        return GridMatrix::TryRayCast3D(lookup, gridSize_, ray, std::move(action), result_touch);
    }

protected:
    // Along X, Y and Z.
    using Indices = std::array<int, 3>;
    using Shift = std::array<std::int64_t, 3>;

    struct Axis {
        // How many tiles the world has, the view can touch, and the buffer keeps.
        int meta = 0;
        int view = 0;
        int buff = 0;
        // The buffer holds the tiles of the world from firstTile on. It is a ring that begins at firstSlot.
        int firstTile = 0;
        int firstSlot = 0;

        // How far a tile is from the first one, limited to the buffer.
        int OffsetOf(std::int64_t tile) const noexcept {
            return static_cast<int>(std::clamp<std::int64_t>(tile - firstTile, 0, buff));
        }
    };

    // `buffSize` is how many tiles are kept besides those that the view can touch. Sizes that are negative or
    // not finite, tiles without a size and more than 2^24 tiles raise ArgumentException.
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

    // Lets the buffer follow the view, which has moved by whole tiles. `lazyInit` is false when the buffer
    // holds nothing to build on.
    virtual void move(bool lazyInit, const Shift& tiles) = 0;

    // The tile under the view's lowest corner.
    Indices FirstTileOfView() const noexcept { return IndicesOf(TileAt(viewPos_)); }

    // Whether some tiles of the buffer remain after such a move.
    bool IsWithinBuffer(const Shift& tiles) const noexcept {
        for (std::size_t i = 0; i < axes_.size(); ++i)
            if (std::abs(tiles[i]) >= axes_[i].buff) return false;
        return true;
    }

    // Moves the ring along one axis, whose firstTile is the new one already, and fetches the tiles at its
    // end.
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

    // The place in the buffer at a distance from its first tile.
    BuffT& SlotAt(const Indices& offset) {
        const auto index = [&](std::size_t i) {
            return CMath::CycNum(axes_[i].firstSlot, offset[i], axes_[i].buff);
        };
        return buff_(index(0), index(1), index(2));
    }
    // Null when the tile is not in the buffer.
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
    // After an error the next move fetches everything.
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
