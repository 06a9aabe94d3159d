#pragma once

#include <cstdint>

namespace Kui {

// How a motion begins and ends.
enum class Ease : std::uint8_t {
    Soft,  // fast at first, and gently into its place
    Linear,
    CubicIn,
    CubicOut,
    CubicInOut,
    CircularIn,
    CircularOut,
    CircularInOut,
    ExponentialIn,
    ExponentialOut,
    ExponentialInOut,
    Overshoot,  // a little too far, and back
    Count,
};

// How much of the way is done after this share of the time: 0 at 0, and 1 at 1.
float Shape(Ease ease, float share);

}  // namespace Kui
