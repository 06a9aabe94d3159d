/*
 * Compresses or decompresses through zlib on the way to or from another stream. GZipStream checks
 * the mode and that it is still open, then hands the work to its Codec, which owns the zlib state
 * and one buffer for compressed bytes. Writing drains that buffer into the other stream; reading
 * refills it from there and unpacks straight into the caller's memory. Only disposal writes the
 * end of the compressed data.
 */
#include "framework/core/stream/GZipStream.h"

#include <algorithm>
#include <limits>
#include <utility>
#include <zlib.h>

#include "framework/core/base/Exceptions.h"

namespace Varnis::IO {

// The state of the compression library, and the buffer between it and the other stream.
class GZipStream::Codec {
public:
    // Keeps a plain reference to the stream, so the owner must hold the stream for as long as the
    // codec lives.
    Codec(Stream& stream, CompressionMode mode, CompressionFormat format, std::size_t bufferSize)
        : stream_(stream),
          hasMembers_(format == CompressionFormat::GZip),
          end_(mode == CompressionMode::Compress ? deflateEnd : inflateEnd),
          memory_(std::make_unique_for_overwrite<std::uint8_t[]>(bufferSize)),
          bytes_(memory_.get(), bufferSize) {
        // The largest window. 16 more stand for gzip's head and trailer.
        const int window = format == CompressionFormat::GZip ? 15 + 16 : 15;
        const int result =
            mode == CompressionMode::Compress
                ? deflateInit2(&state_, Z_DEFAULT_COMPRESSION, Z_DEFLATED, window, 8, Z_DEFAULT_STRATEGY)
                : inflateInit2(&state_, window);
        if (result != Z_OK) throw InvalidOperationException("The compression library could not be started.");
    }
    ~Codec() { end_(&state_); }
    Codec(const Codec&) = delete;
    Codec& operator=(const Codec&) = delete;

    void Compress(std::span<const std::uint8_t> data) {
        while (!data.empty()) {
            state_.next_in = const_cast<std::uint8_t*>(data.data());
            // zlib counts in uInt, so larger data go in pieces: with 32 bits, 5 GiB become
            // 4294967295 bytes and then 1073741825.
            state_.avail_in = FittingSize(data.size());
            data = data.subspan(state_.avail_in);
            Deflate(Z_NO_FLUSH);
        }
    }

    void Deflate(int flush) {
        // A full buffer may mean that more output is waiting, so the loop runs until a call leaves
        // room. That also proves that zlib has taken all input, which Compress needs before it
        // moves on. If the output filled the buffer exactly, the extra round merely yields
        // nothing.
        do {
            state_.next_out = bytes_.data();
            state_.avail_out = static_cast<uInt>(bytes_.size());
            deflate(&state_, flush);
            stream_.Write(bytes_.first(bytes_.size() - state_.avail_out));
        } while (state_.avail_out == 0);
    }

    std::size_t Decompress(std::span<std::uint8_t> buffer) {
        const uInt wanted = FittingSize(buffer.size());
        state_.next_out = buffer.data();
        state_.avail_out = wanted;
        // Stops as soon as there is any output, so a read may return fewer bytes than requested.
        // It returns 0 only for an empty buffer or at the end of the data.
        while (!ended_ && state_.avail_out == wanted && wanted > 0) {
            const int result = inflate(&state_, Z_NO_FLUSH);
            // Z_BUF_ERROR only says that there was nothing to work on.
            if (result == Z_STREAM_END) {
                // Output of the finished member may already be in the caller's buffer; then the
                // loop ends here and the next call continues with the new member.
                ended_ = !BeginNextMember();
            } else if (result == Z_BUF_ERROR) {
                if (!Fill()) throw InvalidDataException("The compressed data ends too early.");
            } else if (result != Z_OK) {  // also when the data need a preset dictionary
                throw InvalidDataException("The compressed data is damaged.");
            }
        }
        return wanted - state_.avail_out;
    }

private:
    static uInt FittingSize(std::size_t size) {
        return static_cast<uInt>(std::min<std::size_t>(size, std::numeric_limits<uInt>::max()));
    }

    // False at the end of the other stream.
    bool Fill() {
        state_.next_in = bytes_.data();
        state_.avail_in = static_cast<uInt>(stream_.Read(bytes_));
        return state_.avail_in > 0;
    }

    // False when what follows is no member, or nothing.
    bool BeginNextMember() {
        constexpr std::uint8_t kFirstByte = 0x1F;
        // The buffer may end exactly where a member does, so it is refilled before looking at the
        // next byte. Data in the zlib format stop after their first end.
        if (!hasMembers_ || (state_.avail_in == 0 && !Fill()) || *state_.next_in != kFirstByte) return false;
        // The reset keeps next_in and avail_in, so the bytes already buffered are read as the new
        // member.
        return inflateReset(&state_) == Z_OK;
    }

    Stream& stream_;
    const bool hasMembers_;
    int (*const end_)(z_stream*);
    // Zeroed because zlib reads the allocator fields when it starts; null selects its own
    // allocator.
    z_stream state_{};
    bool ended_ = false;
    // Must be declared before bytes_, which is initialised from it.
    const std::unique_ptr<std::uint8_t[]> memory_;
    const std::span<std::uint8_t> bytes_;
};

GZipStream::GZipStream(Ref<Stream> stream, CompressionMode mode, CompressionFormat format,
                       std::size_t bufferSize)
    : stream_(std::move(stream)),
      mode_(mode),
      codec_(std::make_unique<Codec>(*stream_, mode, format, bufferSize)) {}

// Defined here because Codec is incomplete in the header. It does not finish the compressed data.
GZipStream::~GZipStream() = default;

std::size_t GZipStream::Read(std::span<std::uint8_t> buffer) {
    return RequireCodec(CompressionMode::Decompress).Decompress(buffer);
}

void GZipStream::Write(std::span<const std::uint8_t> data) {
    RequireCodec(CompressionMode::Compress).Compress(data);
}

void GZipStream::Flush() {
    // A sync flush ends the current block on a byte boundary, which costs some compression each
    // time.
    if (mode_ == CompressionMode::Compress) RequireCodec(mode_).Deflate(Z_SYNC_FLUSH);
    stream_->Flush();
}

void GZipStream::Disposing() {
    // Taken out first, so the stream counts as closed even if the last write raises, and a second
    // call does nothing.
    const std::unique_ptr<Codec> codec = std::move(codec_);
    if (codec && mode_ == CompressionMode::Compress) codec->Deflate(Z_FINISH);
}

GZipStream::Codec& GZipStream::RequireCodec(CompressionMode mode) const {
    if (mode != mode_) throw NotSupportedException();
    if (!codec_) throw ObjectDisposedException("Cannot access a closed stream.");
    return *codec_;
}

}  // namespace Varnis::IO
