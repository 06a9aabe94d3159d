#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "framework/core/stream/GZipStream.h"
#include "framework/core/stream/MemoryStream.h"

namespace Varnis::IO {

// Compressed data in chunks, so that memory use depends only on bufferSize. Each chunk is an S64 length and a
// gzip member of that length, which unpacks to bufferSize bytes. An object either writes or reads.
//
// The last chunk is filled up with zeros, which read like data, so a reader must know where the data ends.
class CachedGZipStream : public SequentialStream {
public:
    // `bufferSize` is in bytes. A size below 1 raises ArgumentException.
    CachedGZipStream(Ref<Stream> stream, CompressionMode compressionMode, std::int32_t bufferSize);

    // Always fills the whole buffer. Raises EOFException after the last chunk.
    std::size_t Read(std::span<std::uint8_t> buffer) override;

    void Write(std::span<const std::uint8_t> data) override;
    // Writes the data that is still waiting as a chunk of its own. Call it once, at the end, because
    // disposing this stream does not do it.
    void Flush() override;

    // The unread rest of the current chunk, for code that takes values directly out of it. Read continues
    // behind the bytes taken here.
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
