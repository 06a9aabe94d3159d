#pragma once

#include <bit>
#include <cstdint>

namespace Varnis {

// The bits of a float. Both zeros have the same hash, and so have all NaNs.
constexpr std::int32_t FloatHash(float value) noexcept {
    if (value == 0) return 0;
    return value == value ? std::bit_cast<std::int32_t>(value) : 0x7F800000;
}

}  // namespace Varnis
