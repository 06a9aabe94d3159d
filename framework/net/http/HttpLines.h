#pragma once

#include <cstddef>
#include <string>

#include "framework/core/stream/Stream.h"

// Reads the lines of an HTTP answer. Both functions raise InvalidDataException for a line of more than
// MaxLine bytes.
namespace Varnis::Http {

inline constexpr std::size_t MaxLine = 64 << 10;

// Returns everything up to and including the next "\r\n", or up to the end of the stream.
std::string TakeLine(IO::Stream& input);

// Returns the next line without its "\r\n". Raises EOFException if the stream ends within the line.
std::string ReadWholeLine(IO::Stream& input);

}  // namespace Varnis::Http
