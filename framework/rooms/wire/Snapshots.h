#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Varnis::Rooms {

// Packs a frame of a match for a client that joins late. It shrinks to about a tenth.
std::vector<std::uint8_t> PackSnapshot(std::span<const std::uint8_t> snapshot);
// Raises an error if the snapshot is damaged or longer than LongestSnapshot. Memory only grows with the bytes
// that are really there.
std::vector<std::uint8_t> UnpackSnapshot(std::span<const std::uint8_t> packed);

}  // namespace Varnis::Rooms
