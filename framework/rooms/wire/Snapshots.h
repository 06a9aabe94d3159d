#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/core/stream/GZipStream.h"
#include "framework/core/stream/MemoryStream.h"

namespace Varnis::Rooms {

// Packs a frame of a match for a client that joins late. It shrinks to about a tenth.
std::vector<std::uint8_t> PackSnapshot(std::span<const std::uint8_t> snapshot);
// Packs a snapshot in steps of about a millisecond, for a client that has to draw frames meanwhile.
class SnapshotPacker {
public:
    SnapshotPacker(int tick, std::span<const std::uint8_t> snapshot)
        : Tick(tick), snapshot_(snapshot.begin(), snapshot.end()) {}

    const int Tick;
    // Packs the next piece. True when the whole snapshot is packed.
    bool Step();
    std::vector<std::uint8_t> Packed() const { return packed_->ToArray(); }

private:
    const std::vector<std::uint8_t> snapshot_;
    std::size_t done_ = 0;
    const Ref<IO::MemoryStream> packed_ = MakeRef<IO::MemoryStream>();
    IO::GZipStream stream_{packed_, IO::CompressionMode::Compress};
};
// Raises an error if the snapshot is damaged or longer than LongestSnapshot. Memory only grows with the bytes
// that are really there.
std::vector<std::uint8_t> UnpackSnapshot(std::span<const std::uint8_t> packed);
// Raises the same errors as UnpackSnapshot, but keeps nothing.
void CheckSnapshot(std::span<const std::uint8_t> packed);

}  // namespace Varnis::Rooms
