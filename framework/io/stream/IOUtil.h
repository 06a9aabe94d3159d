#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/core/stream/Stream.h"

// Reads that need all the bytes they ask for: a stream that ends early raises EOFException "EOF of stream",
// and the bytes before its end are consumed.
namespace Varnis::IO::IOUtil {

void ReadToEnd(Stream& input, std::span<std::uint8_t> data);

// `count` may come from the data itself, so memory grows only with the bytes that arrive. A negative count
// raises ArgumentException.
std::vector<std::uint8_t> ReadExpect(Stream& input, std::int64_t count);

std::uint8_t TryReadByte(Stream& input);

}  // namespace Varnis::IO::IOUtil
