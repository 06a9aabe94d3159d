#pragma once

#include <bit>
#include <concepts>
#include <cstddef>
#include <cstdint>

#include "framework/core/stream/Stream.h"

// Integers in as few bytes as they need: 7 bits in each byte, lowest first, and 0x80 set in every byte but
// the last. A signed integer has its sign in the lowest bit and its magnitude above it, so -1 is 03. The
// smallest 64-bit number has no such magnitude; it is written as 01 and read as 0.
namespace Varnis::IO::VLQEdian {

void PutVU32(Stream& output, std::uint32_t value);
void PutVU64(Stream& output, std::uint64_t value);
void PutVS32(Stream& output, std::int32_t value);
void PutVS64(Stream& output, std::int64_t value);

// If the stream ends inside a number, these return the bits that were read.
std::uint32_t GetVU32(Stream& input);
std::uint64_t GetVU64(Stream& input);
std::int32_t GetVS32(Stream& input);
std::int64_t GetVS64(Stream& input);

// ---- The pieces, for streams that have their own way of passing bytes

// Turns an integer into the number that is cut into groups of 7 bits.
constexpr std::uint64_t ToCode(std::integral auto value) noexcept {
    const auto wide = static_cast<std::uint64_t>(value);
    if constexpr (std::unsigned_integral<decltype(value)>) {
        return wide;
    } else {
        return value < 0 ? 1 - 2 * wide : 2 * wide;
    }
}
template <std::integral T>
constexpr T FromCode(std::uint64_t code) noexcept {
    if constexpr (std::unsigned_integral<T>) {
        return static_cast<T>(code);
    } else {
        return static_cast<T>((code & 1) != 0 ? 0 - (code >> 1) : code >> 1);
    }
}

// The number of bytes that WriteCode writes, 1 to 10.
constexpr std::size_t SizeOfCode(std::uint64_t code) noexcept {
    return static_cast<std::size_t>(std::bit_width(code | 1) + 6) / 7;
}
// `place` must have room for SizeOfCode(code) bytes.
constexpr void WriteCode(std::uint64_t code, std::uint8_t* place) noexcept {
    for (; code >= 0x80; code >>= 7) *place++ = static_cast<std::uint8_t>(code | 0x80);
    *place = static_cast<std::uint8_t>(code);
}

// A reader takes at most this many bytes for one number.
inline constexpr int MostBytes = 11;

// Reads bytes from next(), which gives -1 at the end, up to the first one below 0x80. The shift wraps around
// at 64 bits, so the bits of an 11th byte are added from bit 6 on.
template <class Next>
std::uint64_t ReadCode(Next next) {
    std::uint64_t code = 0;
    for (int index = 0; index < MostBytes; ++index) {
        const int byte = next();
        if (byte < 0) break;
        code |= static_cast<std::uint64_t>(byte & 0x7F) << (7 * index % 64);
        if (byte < 0x80) break;
    }
    return code;
}

}  // namespace Varnis::IO::VLQEdian
