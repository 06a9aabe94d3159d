#include "framework/io/files/CachedGZipStream.h"

#include <algorithm>
#include <string>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/io/stream/FixedEdian.h"
#include "framework/io/stream/IOUtil.h"

namespace Varnis::IO {

CachedGZipStream::CachedGZipStream(Ref<Stream> stream, CompressionMode compressionMode,
                                   std::int32_t bufferSize)
    : stream_(std::move(stream)),
      compressionMode_(compressionMode),
      buffer_(static_cast<std::size_t>(std::max(bufferSize, 0))),
      unpacked_(std::span(buffer_)) {
    if (bufferSize < 1) throw ArgumentException("A chunk holds at least one byte.");
    const std::size_t size = buffer_.size();
    // At its end, since nothing is unpacked yet.
    unpacked_.SetPosition(bufferSize);
    // No encoder turns `size` bytes into more: 9 bits for each, and the head and tail of the member.
    chunk_.resize(size + size / 8 + size / 64 + 64);
}

std::size_t CachedGZipStream::Read(std::span<std::uint8_t> buffer) {
    if (compressionMode_ != CompressionMode::Decompress) throw NotSupportedException();
    for (std::span<std::uint8_t> rest = buffer; !rest.empty();) {
        if (unpacked_.Position() == unpacked_.Length()) LoadChunk();
        rest = rest.subspan(unpacked_.Read(rest));
    }
    return buffer.size();
}

void CachedGZipStream::Write(std::span<const std::uint8_t> data) {
    if (compressionMode_ != CompressionMode::Compress) throw NotSupportedException();
    while (!data.empty()) {
        if (bufferIndex_ == buffer_.size()) Flush();
        const std::size_t count = std::min(data.size(), buffer_.size() - bufferIndex_);
        std::copy_n(data.begin(), count, buffer_.begin() + static_cast<std::ptrdiff_t>(bufferIndex_));
        bufferIndex_ += count;
        data = data.subspan(count);
    }
}

void CachedGZipStream::Flush() {
    if (compressionMode_ != CompressionMode::Compress || bufferIndex_ == 0) return;
    MemoryStream packed(chunk_);
    GZipStream member(Borrow(packed), CompressionMode::Compress);
    member.Write(buffer_);
    member.Dispose();
    LittleEdian::PutS64(*stream_, packed.Position());
    stream_->Write(std::span(chunk_).first(static_cast<std::size_t>(packed.Position())));
    std::ranges::fill(buffer_, 0);
    bufferIndex_ = 0;
}

void CachedGZipStream::LoadChunk() {
    const std::int64_t length = LittleEdian::GetS64(*stream_);
    if (length < 0 || static_cast<std::size_t>(length) > chunk_.size())
        throw ArgumentException("No chunk has this length : " + std::to_string(length));
    const std::span<std::uint8_t> bytes = std::span(chunk_).first(static_cast<std::size_t>(length));
    IOUtil::ReadToEnd(*stream_, bytes);
    MemoryStream packed(bytes);
    GZipStream member(Borrow(packed), CompressionMode::Decompress);
    IOUtil::ReadToEnd(member, buffer_);
    // The checksum is only checked when the member is read to its end.
    if (member.ReadByte() >= 0) throw InvalidDataException("The chunk holds more than its size.");
    unpacked_.SetPosition(0);
}

}  // namespace Varnis::IO
