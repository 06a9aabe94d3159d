#pragma once

#include <cstdint>

#include "platform/lockstep/numbers/Fixed.h"

namespace Lockstep {

// Random numbers for the rules. They follow from the seed alone, and the state lies in the frame, so that all
// clients draw the same ones.
struct FixedRandom {
    std::uint64_t State[2] = {};

    static FixedRandom FromSeed(std::int32_t seed) noexcept;

    // From `min` up to, but not including, `max`. An empty range gives `min`, and still moves the state on.
    std::int32_t Next(std::int32_t min, std::int32_t max) noexcept;
    Fixed Next(Fixed min, Fixed max) noexcept;
    // From `min` to `max`, both included.
    Fixed NextInclusive(Fixed min, Fixed max) noexcept;

private:
    std::uint64_t NextBits() noexcept;
    std::uint64_t NextBelow(std::uint64_t end) noexcept;
};

}  // namespace Lockstep
