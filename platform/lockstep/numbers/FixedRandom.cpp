/*
 * Spreads a seed over 128 bits of state and draws from it with integer steps alone. Each public
 * draw takes exactly one step, even for an empty range, so the state depends on the number of
 * draws and not on their limits.
 */
#include "platform/lockstep/numbers/FixedRandom.h"

#include <bit>

namespace Lockstep {

FixedRandom FixedRandom::FromSeed(std::int32_t seed) noexcept {
    // Neighbouring seeds have to start far apart, and no seed may give a state of zeros, which never changes.
    std::uint64_t spread = static_cast<std::uint32_t>(seed);
    FixedRandom random;
    for (std::uint64_t& word : random.State) {
        // The two words start from different sums, and the mixing maps different inputs to
        // different outputs. So they cannot both be 0.
        spread += 0x9E3779B97F4A7C15;
        word = spread;
        word = (word ^ (word >> 30)) * 0xBF58476D1CE4E5B9;
        word = (word ^ (word >> 27)) * 0x94D049BB133111EB;
        word ^= word >> 31;
    }
    return random;
}

std::uint64_t FixedRandom::NextBits() noexcept {
    const std::uint64_t first = State[0];
    std::uint64_t second = State[1];
    // Has to be computed before the state is overwritten below.
    const std::uint64_t bits = std::rotl(first + second, 17) + first;
    second ^= first;
    State[0] = std::rotl(first, 49) ^ second ^ (second << 21);
    State[1] = std::rotl(second, 28);
    return bits;
}

std::uint64_t FixedRandom::NextBelow(std::uint64_t end) noexcept {
    // Scales the bits to the range by keeping the upper half of the product: 2^63 with an `end` of
    // 10 gives 5, and an `end` of 0 gives 0.
    return static_cast<std::uint64_t>((static_cast<unsigned __int128>(NextBits()) * end) >> 64);
}

std::int32_t FixedRandom::Next(std::int32_t min, std::int32_t max) noexcept {
    const std::uint64_t drawn = NextBelow(max > min ? static_cast<std::uint32_t>(max - min) : 0);
    return min + static_cast<std::int32_t>(drawn);
}

Fixed FixedRandom::Next(Fixed min, Fixed max) noexcept {
    const std::uint64_t drawn = NextBelow(max > min ? static_cast<std::uint64_t>(max.Raw - min.Raw) : 0);
    return min + Fixed::FromRaw(static_cast<std::int64_t>(drawn));
}

Fixed FixedRandom::NextInclusive(Fixed min, Fixed max) noexcept {
    // One raw step more makes `max` itself reachable.
    return max < min ? Next(min, min) : Next(min, max + Fixed::FromRaw(1));
}

}  // namespace Lockstep
