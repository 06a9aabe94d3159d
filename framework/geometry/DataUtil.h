#pragma once

#include <cstdint>
#include <limits>
#include <type_traits>

#include "framework/geometry/BoundingBox.h"
#include "framework/geometry/CMath.h"
#include "framework/geometry/Size2D.h"

// Worlds that are cut into chunks of whole cells. A visit ends when the action answers true, and then answers
// true itself; an action may also answer nothing.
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

// False when the index does not fit into 32 bits, or is no number.
inline bool TryGetChunk(float position, std::int32_t size, std::int32_t& index) noexcept {
    const float place = position / static_cast<float>(size);
    index = CMath::CycDiv(position, static_cast<float>(size));
    return place >= -0x1p31f && place < 0x1p31f;
}

}  // namespace Detail

// The first cells of all chunks that a box reaches into, one that it only touches with its far side among
// them.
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
    if (last.X < first.X || last.Y < first.Y || last.Z < first.Z) return false;
    for (std::int64_t x = first.X; x <= last.X; ++x)
        for (std::int64_t y = first.Y; y <= last.Y; ++y)
            for (std::int64_t z = first.Z; z <= last.Z; ++z)
                if (Detail::Stops(action, Location3D(static_cast<std::int32_t>(x * chunkSize.X),
                                                     static_cast<std::int32_t>(y * chunkSize.Y),
                                                     static_cast<std::int32_t>(z * chunkSize.Z))))
                    return true;
    return false;
}

// The first cells of all blocks of that length in a size, and of those that begin where it ends.
template <class Action>
void FoeEachSlice(const Size3D& size, std::int32_t slice, Action action) {
    const Location3D last = CycDivChunkLocation(size, {slice, slice, slice});
    // An index of 32 bits would never pass the largest number.
    for (std::int64_t x = 0; x <= last.X; ++x)
        for (std::int64_t y = 0; y <= last.Y; ++y)
            for (std::int64_t z = 0; z <= last.Z; ++z)
                action(Location3D(static_cast<std::int32_t>(slice * x), static_cast<std::int32_t>(slice * y),
                                  static_cast<std::int32_t>(slice * z)));
}
template <class Action>
void FoeEachSlice(const Size2D& size, std::int32_t slice, Action action) {
    const Location2D last(CMath::CycDiv(size.X, slice), CMath::CycDiv(size.Y, slice));
    for (std::int64_t x = 0; x <= last.X; ++x)
        for (std::int64_t y = 0; y <= last.Y; ++y)
            action(Location2D(static_cast<std::int32_t>(slice * x), static_cast<std::int32_t>(slice * y)));
}

}  // namespace Varnis::Geometry::DataUtil
