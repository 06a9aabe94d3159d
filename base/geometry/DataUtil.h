#pragma once

#include <cstdint>
#include <limits>
#include <type_traits>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/CMath.h"
#include "base/geometry/Size2D.h"

// Functions for worlds that are cut into chunks of whole cells. A visit calls an action for each place. When
// the action returns true, the visit stops and returns true; the action may also return nothing.
namespace Varnis::Geometry::DataUtil {

// Which chunk holds a cell, and the first cell of that chunk.
constexpr Location3D CycDivChunkLocation(const Location3D& pos, const Size3D& gridSize) noexcept {
    return {CMath::CycDiv(pos.X, gridSize.X), CMath::CycDiv(pos.Y, gridSize.Y),
            CMath::CycDiv(pos.Z, gridSize.Z)};
}
constexpr Location3D AligningChunkLocation(const Size3D& chunkSize, const Location3D& pos) noexcept {
    const Location3D chunk = CycDivChunkLocation(pos, chunkSize);
    return {chunk.X * chunkSize.X, chunk.Y * chunkSize.Y, chunk.Z * chunkSize.Z};
}

namespace Detail {

template <class Action, class Location>
bool Stops(Action& action, const Location& location) {
    if constexpr (std::is_void_v<std::invoke_result_t<Action&, const Location&>>) {
        action(location);
        return false;
    } else {
        return action(location);
    }
}

// Visits the blocks from the first to the last index on each axis. The indices have 64 bits, since one of 32
// bits could never pass the largest number.
template <class Action>
bool VisitBlocks(const Location3D& first, const Location3D& last, const Size3D& size, Action action) {
    if (last.X < first.X || last.Y < first.Y || last.Z < first.Z) return false;
    for (std::int64_t x = first.X; x <= last.X; ++x)
        for (std::int64_t y = first.Y; y <= last.Y; ++y)
            for (std::int64_t z = first.Z; z <= last.Z; ++z)
                if (Stops(action, Location3D(static_cast<std::int32_t>(x * size.X),
                                             static_cast<std::int32_t>(y * size.Y),
                                             static_cast<std::int32_t>(z * size.Z))))
                    return true;
    return false;
}

// False when the index does not fit into 32 bits, or is no number.
inline bool TryGetChunk(float position, std::int32_t size, std::int32_t& index) noexcept {
    const float place = position / static_cast<float>(size);
    index = CMath::CycDiv(position, static_cast<float>(size));
    return place >= -0x1p31f && place < 0x1p31f;
}

}  // namespace Detail

// Visits the first cell of each chunk that a box reaches into, or touches with its far side.
template <class Action>
bool FoeEachChunkLocation(const Size3D& chunkSize, const BoundingBox& box, Action action) {
    Location3D first, last;
    if (!Detail::TryGetChunk(box.Min.X, chunkSize.X, first.X) ||
        !Detail::TryGetChunk(box.Max.X, chunkSize.X, last.X) ||
        !Detail::TryGetChunk(box.Min.Y, chunkSize.Y, first.Y) ||
        !Detail::TryGetChunk(box.Max.Y, chunkSize.Y, last.Y) ||
        !Detail::TryGetChunk(box.Min.Z, chunkSize.Z, first.Z) ||
        !Detail::TryGetChunk(box.Max.Z, chunkSize.Z, last.Z))
        return false;
    return Detail::VisitBlocks(first, last, chunkSize, action);
}

// Visits the first cell of each block of `slice` cells a side in a grid, and of the blocks that begin where
// the grid ends.
template <class Action>
bool FoeEachSlice(const Size3D& size, std::int32_t slice, Action action) {
    const Size3D block(slice, slice, slice);
    return Detail::VisitBlocks({}, CycDivChunkLocation(size, block), block, action);
}
template <class Action>
bool FoeEachSlice(const Size2D& size, std::int32_t slice, Action action) {
    return FoeEachSlice(Size3D(size.X, size.Y, 0), slice, [&](const Location3D& block) {
        return Detail::Stops(action, Location2D(block.X, block.Y));
    });
}

}  // namespace Varnis::Geometry::DataUtil
