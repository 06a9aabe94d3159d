#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/core/stream/GZipStream.h"
#include "framework/core/stream/MemoryStream.h"

namespace Varnis::Rooms {

// Frames of a match on their way to somebody who comes late. They shrink to about a tenth.
std::vector<std::uint8_t> PackSnapshot(std::span<const std::uint8_t> snapshot);
// The same in steps of a millisecond, for a client that has frames to draw meanwhile.
class SnapshotPacker {
public:
    SnapshotPacker(int tick, std::span<const std::uint8_t> snapshot)
        : Tick(tick), snapshot_(snapshot.begin(), snapshot.end()) {}

    const int Tick;
    // Whether it is packed.
    bool Step();
    std::vector<std::uint8_t> Packed() const { return packed_->ToArray(); }

private:
    const std::vector<std::uint8_t> snapshot_;
    std::size_t done_ = 0;
    const Ref<IO::MemoryStream> packed_ = MakeRef<IO::MemoryStream>();
    IO::GZipStream stream_{packed_, IO::CompressionMode::Compress};
};
// What is damaged, or longer than LongestSnapshot, raises an error. Memory grows with what is really there.
std::vector<std::uint8_t> UnpackSnapshot(std::span<const std::uint8_t> packed);
// Raises the same errors, and keeps nothing.
void CheckSnapshot(std::span<const std::uint8_t> packed);

}  // namespace Varnis::Rooms
