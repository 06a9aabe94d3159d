#include "framework/core/stream/Stream.h"

#include <array>

namespace Varnis::IO {

int Stream::ReadByte() {
    std::uint8_t value = 0;
    return Read({&value, 1}) == 1 ? value : -1;
}

void Stream::WriteByte(std::uint8_t value) {
    Write({&value, 1});
}

std::int64_t Stream::Seek(std::int64_t offset, SeekOrigin origin) {
    std::int64_t start = 0;
    if (origin == SeekOrigin::Current) start = Position();
    if (origin == SeekOrigin::End) start = Length();
    SetPosition(start + offset);
    return Position();
}

void CopyTo(Stream& input, Stream& output) {
    std::array<std::uint8_t, 16384> chunk;
    while (const std::size_t count = input.Read(chunk)) output.Write(std::span(chunk).first(count));
}

}  // namespace Varnis::IO
