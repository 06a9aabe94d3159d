#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

#include "framework/core/stream/SequentialStream.h"

namespace Varnis::IO {

enum class CompressionMode : std::uint8_t { Compress, Decompress };
// Both formats hold the same compressed data, with different headers and trailers.
enum class CompressionFormat : std::uint8_t { GZip, ZLib };

// Data in the gzip or the zlib format, over another stream, which stays open: compresses what is written, or
// decompresses what is read. Either kind does only the one thing; the other raises NotSupportedException.
//
// After writing, call Dispose: it completes the data, which are cut off without it. In the gzip format they
// become one member. Reading goes on through all members that follow each other and stops at whatever is
// behind them, but may already have taken some of that from the other stream. Damaged data and data that end
// early raise InvalidDataException.
class GZipStream : public SequentialStream {
public:
    // Compressed bytes pass through a buffer. A larger one makes large files faster.
    GZipStream(Ref<Stream> stream, CompressionMode mode, CompressionFormat format = CompressionFormat::GZip,
               std::size_t bufferSize = 16384);
    ~GZipStream() override;

    std::size_t Read(std::span<std::uint8_t> buffer) override;
    void Write(std::span<const std::uint8_t> data) override;
    // Passes everything written so far on to the other stream, in a form that can be decompressed already.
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
