#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/core/stream/Stream.h"

// Reads that accept no less than they ask for: a stream that ends early raises EOFException "EOF of stream".
// The bytes that came are then consumed.
namespace Varnis::IO::IOUtil {

void ReadToEnd(Stream& input, std::span<std::uint8_t> data);

// `count` may come from the data itself: memory grows with the bytes that arrive. A negative one raises
// ArgumentException.
std::vector<std::uint8_t> ReadExpect(Stream& input, std::int64_t count);

std::uint8_t TryReadByte(Stream& input);

}  // namespace Varnis::IO::IOUtil
