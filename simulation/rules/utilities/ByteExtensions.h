#pragma once

#include <cstdint>

// Flags in a byte. Only the lowest five bits of a bit number count, and a byte has no bits above 7.
namespace Simulation::ByteExtensions {

constexpr bool IsBitSet(std::uint8_t flags, int bit) noexcept {
    return (flags & (1u << (bit & 31))) != 0;
}
constexpr std::uint8_t SetBit(std::uint8_t& flags, int bit, bool value) noexcept {
    const std::uint32_t mask = 1u << (bit & 31);
    return flags = static_cast<std::uint8_t>(value ? flags | mask : flags & ~mask);
}

}  // namespace Simulation::ByteExtensions
