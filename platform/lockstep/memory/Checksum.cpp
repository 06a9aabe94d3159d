#include "platform/lockstep/memory/Checksum.h"

#include <bit>
#include <cstring>

namespace Lockstep {
namespace {

static_assert(std::endian::native == std::endian::little, "frames are compared byte by byte");

constexpr std::uint64_t Factor = 0x9E3779B97F4A7C15;

// From the same state, different words lead to different states, so a single changed word always shows.
constexpr std::uint64_t Mix(std::uint64_t state, std::uint64_t word) noexcept {
    state = (state ^ word) * Factor;
    return state ^ (state >> 32);
}

std::uint64_t WordAt(const std::byte* bytes) noexcept {
    std::uint64_t word;
    std::memcpy(&word, bytes, sizeof word);
    return word;
}

}  // namespace

std::uint64_t Checksum(std::span<const std::byte> bytes, std::uint64_t start) noexcept {
    const std::byte* next = bytes.data();
    std::size_t left = bytes.size();
    // Six sums that do not wait for each other, so that the processor works on all of them at once.
    std::uint64_t a = start, b = ~start, c = Factor, d = ~Factor, e = Factor << 1, f = ~e;
    for (; left >= 48; left -= 48, next += 48) {
        a = Mix(a, WordAt(next));
        b = Mix(b, WordAt(next + 8));
        c = Mix(c, WordAt(next + 16));
        d = Mix(d, WordAt(next + 24));
        e = Mix(e, WordAt(next + 32));
        f = Mix(f, WordAt(next + 40));
    }
    std::uint64_t sum = Mix(Mix(Mix(Mix(Mix(Mix(bytes.size(), a), b), c), d), e), f);
    for (; left >= 8; left -= 8, next += 8) sum = Mix(sum, WordAt(next));
    std::uint64_t rest = 0;
    if (left > 0) std::memcpy(&rest, next, left);
    return Mix(Mix(sum, rest), Factor);
}

}  // namespace Lockstep
