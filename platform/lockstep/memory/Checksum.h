#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace Lockstep {

// A number that follows from every single bit of `bytes`, the same on all machines. It proves that two of
// them computed the same; it keeps no secrets. `start` joins several pieces: the sum of the one before.
std::uint64_t Checksum(std::span<const std::byte> bytes, std::uint64_t start = 0) noexcept;

}  // namespace Lockstep
