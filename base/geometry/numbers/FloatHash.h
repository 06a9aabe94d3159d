#pragma once

#include <bit>
#include <cstdint>

namespace Varnis {

// The bits of a float. Both zeros have one hash, and so has everything that is no number.
constexpr std::int32_t FloatHash(float value) noexcept {
    if (value == 0) return 0;
    return value == value ? std::bit_cast<std::int32_t>(value) : 0x7F800000;
}

}  // namespace Varnis
