#pragma once

#include <cstdint>
#include <span>

#include "framework/core/stream/MemoryStream.h"

namespace Varnis::Net::Utils {

// Gathers bytes that arrive in pieces, until a parser finds a whole message in them:
//
//     buffer.Put(piece);
//     buffer.Begin();
//     while (buffer.Remaining() >= 4) Read(buffer.Stream());
//     buffer.Over();
//
// The stream's position is where the parser reads. For one thread.
class ReceiveBuffer {
public:
    explicit ReceiveBuffer(std::int64_t capacity) : stream_(capacity) {}

    // Adds bytes at the end. The parser's position stays.
    void Put(std::span<const std::uint8_t> data);

    // Back to the first byte.
    void Begin() { stream_.SetPosition(0); }
    // How many bytes the parser has not read. Below 0 when it has gone beyond the last one.
    std::int64_t Remaining() const { return stream_.Length() - stream_.Position(); }
    // Drops what the parser has read. Nothing when it has gone beyond the last byte.
    void Over();

    IO::MemoryStream& Stream() noexcept { return stream_; }

private:
    // Its end is the end of what was put.
    IO::MemoryStream stream_;
};

}  // namespace Varnis::Net::Utils
