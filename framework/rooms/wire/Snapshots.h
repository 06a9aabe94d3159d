#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Varnis::Rooms {

// Frames of a match on their way to somebody who comes late. They shrink to about a tenth.
std::vector<std::uint8_t> PackSnapshot(std::span<const std::uint8_t> snapshot);
// What is damaged, or longer than LongestSnapshot, raises an error. Memory grows with what is really there.
std::vector<std::uint8_t> UnpackSnapshot(std::span<const std::uint8_t> packed);
// Raises the same errors, and keeps nothing.
void CheckSnapshot(std::span<const std::uint8_t> packed);

}  // namespace Varnis::Rooms
