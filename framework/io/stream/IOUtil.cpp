/*
 * Turns short reads into full ones: ReadToEnd repeats Read until the span is full, and ReadExpect
 * uses it to fill a growing vector.
 */
#include "framework/io/stream/IOUtil.h"

#include <algorithm>
#include <cstddef>

#include "framework/core/base/Exceptions.h"

namespace Varnis::IO::IOUtil {

namespace {

constexpr const char* kEndOfStream = "EOF of stream";

}  // namespace

void ReadToEnd(Stream& input, std::span<std::uint8_t> data) {
    while (!data.empty()) {
        const std::size_t count = input.Read(data);
        // Zero bytes for a span that is not empty means the end; without this check the loop would
        // not finish.
        if (count == 0) throw EOFException(kEndOfStream);
        data = data.subspan(count);
    }
}

std::vector<std::uint8_t> ReadExpect(Stream& input, std::int64_t count) {
    if (count < 0) throw ArgumentException("The number of bytes to read cannot be negative.");
    constexpr std::size_t kFirst = 4096;
    std::vector<std::uint8_t> data;
    const auto wanted = static_cast<std::size_t>(count);
    while (data.size() < wanted) {
        const std::size_t old = data.size();
        // For a count of 10000 the sizes are 4096, 8192 and 10000; each new part must arrive in
        // full before the vector grows again.
        data.resize(std::min(wanted, std::max(kFirst, old * 2)));
        ReadToEnd(input, std::span(data).subspan(old));
    }
    return data;
}

std::uint8_t TryReadByte(Stream& input) {
    const int byte = input.ReadByte();
    if (byte < 0) throw EOFException(kEndOfStream);
    return static_cast<std::uint8_t>(byte);
}

}  // namespace Varnis::IO::IOUtil
