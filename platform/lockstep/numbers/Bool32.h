#pragma once

#include <cstdint>

namespace Lockstep {

// A flag in a frame, where a single byte would leave gaps between the fields.
struct Bool32 {
    std::int32_t Value = 0;

    constexpr Bool32() noexcept = default;
    constexpr Bool32(bool value) noexcept : Value(value) {}
    constexpr operator bool() const noexcept { return Value != 0; }
};

}  // namespace Lockstep
