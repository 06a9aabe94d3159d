/*
 * Supplies the random arguments for Bits::Run and folds arguments and results into a 64-bit hash.
 * Run restarts both the random series and the hash for each function, so a hash does not depend on
 * which functions ran before. Numbers are printed as well if a name was asked for.
 */
#include "tools/bits/Bits.h"

#include <cstdio>
#include <limits>

#include "base/geometry/numbers/FloatText.h"

namespace Varnis {

namespace {

using Floats = std::numeric_limits<float>;

// A random number picks the entry by its remainder, so adding or moving one changes the arguments
// and thereby the hashes.
constexpr float SpecialFloats[] = {
    0,
    -0.0f,
    1,
    -1,
    Floats::infinity(),
    -Floats::infinity(),
    Floats::quiet_NaN(),
    1e-6f,
    1e20f,
    -1e20f,
    1e-20f,
    Floats::max(),
    Floats::lowest(),
    Floats::min(),
    0.5f,
    3.1415927f,
    6.2831855f,
    -1.5707964f,
    1e9f,
    -1e5f,
    Floats::denorm_min(),
    2147483648.0f,
    -2147483648.0f,
};

constexpr std::int32_t SpecialIntegers[] = {
    0, 1, -1, std::numeric_limits<std::int32_t>::max(), std::numeric_limits<std::int32_t>::min(), 1 << 24,
};

}  // namespace

void Bits::PrintHash(std::string_view name) const {
    std::printf("%016llx %.*s\n", static_cast<unsigned long long>(hash_), static_cast<int>(name.size()),
                name.data());
}

std::uint32_t Bits::NextRandom() {
    // A linear congruential step that wraps at 64 bits. Its low bits repeat after short periods,
    // so the upper half is returned.
    random_ = random_ * 6364136223846793005 + 1442695040888963407;
    return static_cast<std::uint32_t>(random_ >> 32);
}

float Bits::NextFloat() {
    // Two numbers are drawn whatever the kind, so the series advances evenly.
    const std::uint32_t kind = NextRandom() % 8;
    const std::uint32_t random = NextRandom();
    if (special_ && kind < 3) return SpecialFloats[random % std::size(SpecialFloats)];
    if (special_ && kind == 3) return std::bit_cast<float>(random);
    // Whole numbers are frequent, so that points often lie on one line or on a border.
    if (kind > 5) return static_cast<float>(random % 21) - 10;
    // Scales 32 bits down to the range from -64 to 64.
    return static_cast<float>(static_cast<std::int32_t>(random)) * 0x1p-25f;
}

std::int32_t Bits::NextInteger() {
    const std::uint32_t kind = NextRandom() % 8;
    const std::uint32_t random = NextRandom();
    if (special_ && kind < 3) return SpecialIntegers[random % std::size(SpecialIntegers)];
    // Shifting by 20 leaves -2048 to 2047, shifting by 28 leaves -8 to 7.
    return static_cast<std::int32_t>(random) >> (kind > 5 ? 20 : 28);
}

// Every NaN counts as the same one, since its sign and payload depend on the compiler.
void Bits::WriteFloat(float value) {
    Hash(value != value ? 1 : std::bit_cast<std::uint32_t>(value));
    if (!shown_.empty()) WriteText(ToText(value) + " ");
}

void Bits::WriteFloat(double value) {
    Hash(value != value ? 1 : std::bit_cast<std::uint64_t>(value));
    if (!shown_.empty()) WriteText(ToText(value) + " ");
}

void Bits::WriteInteger(std::int64_t value) {
    Hash(static_cast<std::uint64_t>(value));
    if (!shown_.empty()) WriteText(std::to_string(value) + " ");
}

void Bits::WriteText(std::string_view text) const {
    if (!shown_.empty()) std::printf("%.*s", static_cast<int>(text.size()), text.data());
}

void Bits::Hash(std::uint64_t value) {
    // Both steps can be undone, so a single differing value is not lost when equal ones follow.
    hash_ = (hash_ ^ value) * 0x100000001b3;
    hash_ ^= hash_ >> 29;
}

}  // namespace Varnis
