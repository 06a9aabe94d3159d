#pragma once

#include <cstdint>

#include "platform/engine/scene/Space.h"

namespace Engine {

// Red, green, blue and alpha, from 0 to 255, as the screen shows them (not linear) and not multiplied by
// alpha.
struct Colour {
    std::uint8_t R = 255;
    std::uint8_t G = 255;
    std::uint8_t B = 255;
    std::uint8_t A = 255;

    // 0xRRGGBB, opaque.
    static constexpr Colour Of(std::uint32_t rgb) {
        return {static_cast<std::uint8_t>(rgb >> 16), static_cast<std::uint8_t>(rgb >> 8),
                static_cast<std::uint8_t>(rgb), 255};
    }
    friend constexpr bool operator==(const Colour&, const Colour&) = default;
};

}  // namespace Engine
