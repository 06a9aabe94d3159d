#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

#include "framework/core/stream/SequentialStream.h"

namespace Varnis::IO {

enum class CompressionMode : std::uint8_t { Compress, Decompress };
// The same compression with another head and trailer.
enum class CompressionFormat : std::uint8_t { GZip, ZLib };

// One member of the gzip format, or one zlib stream, over another stream, which stays open: compresses what
// is written, or decompresses what is read. Either kind does only the one thing; the other raises
// NotSupportedException.
//
// Whoever writes calls Dispose at the end, which completes the member; without it the data counts as cut off.
// Reading ends with the member, but may have taken more from the other stream by then. Damaged data and data
// that ends early raise InvalidDataException.
class GZipStream : public SequentialStream {
public:
    // Compressed bytes pass through a buffer. A larger one makes large files faster.
    GZipStream(Ref<Stream> stream, CompressionMode mode, CompressionFormat format = CompressionFormat::GZip,
               std::size_t bufferSize = 16384);
    ~GZipStream() override;

    std::size_t Read(std::span<std::uint8_t> buffer) override;
    void Write(std::span<const std::uint8_t> data) override;
    // Whoever reads the other stream then finds everything written so far.
    void Flush() override;

protected:
    void Disposing() override;

private:
    class Codec;
    Codec& RequireCodec(CompressionMode mode) const;

    const Ref<Stream> stream_;
    const CompressionMode mode_;
    std::unique_ptr<Codec> codec_;
};

}  // namespace Varnis::IO
