#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace Lockstep {

// A number that depends on every bit of `bytes`, the same on all machines. It shows whether two clients
// computed the same; it does not protect against forgery. For data in several pieces, pass the sum of the
// piece before as `start`.
std::uint64_t Checksum(std::span<const std::byte> bytes, std::uint64_t start = 0) noexcept;

}  // namespace Lockstep
