#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "framework/core/stream/GZipStream.h"
#include "framework/core/stream/MemoryStream.h"

namespace Varnis::IO {

// Large data in compressed chunks, each of which holds bufferSize bytes: S64 length of a gzip member, then
// the member. Memory use depends on that size alone. An object either writes or reads.
//
// The last chunk is filled up with zeros, which read like data, so readers must know where the data ends.
class CachedGZipStream : public SequentialStream {
public:
    // A size below 1 raises ArgumentException.
    CachedGZipStream(Ref<Stream> stream, CompressionMode compressionMode, std::int32_t bufferSize);

    // Fills the whole buffer. Behind the last chunk that raises EOFException.
    std::size_t Read(std::span<std::uint8_t> buffer) override;

    void Write(std::span<const std::uint8_t> data) override;
    // Writes what waits as a chunk of its own. Whoever writes calls it once, at the end: disposing this
    // stream does nothing, and a flush is still possible afterwards.
    void Flush() override;

    // What is left of the chunk that was unpacked last, for readers who take values straight out of it. Where
    // it ends, Read goes on.
    MemoryStream& Unpacked() noexcept { return unpacked_; }

protected:
    void Disposing() override {}

private:
    void LoadChunk();

    const Ref<Stream> stream_;
    const CompressionMode compressionMode_;
    std::vector<std::uint8_t> buffer_;
    std::size_t bufferIndex_ = 0;      // the next byte to fill
    MemoryStream unpacked_;            // over the buffer
    std::vector<std::uint8_t> chunk_;  // compressed
};

}  // namespace Varnis::IO
