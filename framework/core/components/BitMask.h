#pragma once

#include <concepts>
#include <cstdint>

// Single bits of plain integers. Bit i is the value 1 << i; valid are 0 to the width of the mask less 1.
namespace Varnis::BitMask {

template <std::integral Mask>
constexpr bool BitGetMask(Mask mask, int i) {
    return ((static_cast<std::uint64_t>(mask) >> i) & 1) != 0;
}

template <std::integral Mask>
constexpr void BitSetMask(Mask& mask, int i, bool value) {
    const std::uint64_t bit = std::uint64_t{1} << i;
    mask = static_cast<Mask>(value ? mask | bit : mask & ~bit);
}

}  // namespace Varnis::BitMask
