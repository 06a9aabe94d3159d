#pragma once

#include <cstdint>
#include <span>

#include "framework/core/stream/MemoryStream.h"

namespace Varnis::Net::Utils {

// Collects bytes that arrive in pieces, until they hold a whole message:
//
//     buffer.Put(piece);
//     buffer.Begin();
//     while (buffer.Remaining() >= 4) Read(buffer.Stream());
//     buffer.Over();
//
// The position of the stream tells where the parser reads. Only for one thread.
class ReceiveBuffer {
public:
    explicit ReceiveBuffer(std::int64_t capacity) : stream_(capacity) {}

    // Adds bytes at the end. The parser's position stays the same.
    void Put(std::span<const std::uint8_t> data);

    // Moves the parser to the first byte.
    void Begin() { stream_.SetPosition(0); }
    // The number of bytes that the parser has not read. Negative if the parser has gone beyond the last byte.
    std::int64_t Remaining() const { return stream_.Length() - stream_.Position(); }
    // Drops what the parser has read. Does nothing if the parser has gone beyond the last byte.
    void Over();

    IO::MemoryStream& Stream() noexcept { return stream_; }

private:
    // Ends with the last byte that was put in.
    IO::MemoryStream stream_;
};

}  // namespace Varnis::Net::Utils
