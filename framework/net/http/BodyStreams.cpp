/*
 * Cuts the body of one answer out of the connection's stream. The streams with a known length or
 * with chunks count down left_ and never ask the connection for more than that, so bytes behind
 * the current piece stay unread. ReadConnection turns an early end into an exception.
 */
#include "framework/net/http/BodyStreams.h"

#include <algorithm>
#include <charconv>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/TextUtils.h"
#include "framework/net/http/HttpLines.h"

namespace Varnis::Http {

std::size_t BodyStream::ReadConnection(std::span<std::uint8_t> buffer, std::int64_t limit) {
    const auto wanted = std::min(buffer.size(), static_cast<std::size_t>(limit));
    const std::size_t count = connection_->Read(buffer.first(wanted));
    // Both callers return early for an empty buffer and for nothing left, so 0 can only mean that
    // the connection has ended.
    if (count == 0) throw EOFException("EOF of stream");
    return count;
}

std::size_t ResponseInputStream::Read(std::span<std::uint8_t> buffer) {
    if (left_ == 0 || buffer.empty()) return 0;
    const std::size_t count = ReadConnection(buffer, left_);
    left_ -= static_cast<std::int64_t>(count);
    return count;
}

std::size_t ChunkInputStream::Read(std::span<std::uint8_t> buffer) {
    if (hasEnded_ || buffer.empty()) return 0;
    // The current chunk is used up, or none has begun. A call never crosses into the next chunk,
    // so it may return less than the buffer holds.
    if (left_ == 0) {
        left_ = ReadSize();
        hasEnded_ = left_ == 0;
        if (hasEnded_) return 0;
    }
    const std::size_t count = ReadConnection(buffer, left_);
    left_ -= static_cast<std::int64_t>(count);
    return count;
}

std::int64_t ChunkInputStream::ReadSize() {
    // The line break that ends the previous chunk.
    if (hasBegun_ && !ReadWholeLine(Connection()).empty())
        throw InvalidDataException("A chunk is longer than its size.");
    hasBegun_ = true;

    const std::string line = ReadWholeLine(Connection());
    const std::string_view digits = CUtils::Trim(line);
    std::int64_t size = 0;
    // "1A" gives 26. The whole text has to be digits, so "1A;x=y" stops at the semicolon and
    // raises, as does an empty line.
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), size, 16);
    if (error == std::errc() && end == digits.data() + digits.size() && size >= 0) return size;
    throw FormatException("Maybe exists 'chunk-ext' field.",
                          std::make_exception_ptr(FormatException("This is no size of a chunk: " + line)));
}

}  // namespace Varnis::Http
