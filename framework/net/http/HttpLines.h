#pragma once

#include <cstddef>
#include <string>

#include "framework/core/stream/Stream.h"

// The lines in which HTTP speaks of a body. Both raise InvalidDataException for a line of more than MaxLine
// bytes.
namespace Varnis::Http {

inline constexpr std::size_t MaxLine = 64 << 10;

// Everything up to the next "\r\n" and with it, or up to the end of the stream.
std::string TakeLine(IO::Stream& input);

// The next line without its end, as ASCII. A stream that ends before raises EOFException.
std::string ReadWholeLine(IO::Stream& input);

}  // namespace Varnis::Http
