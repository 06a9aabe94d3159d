/*
 * Hands out the bytes of a bundle in order, from ready_, which Fill renews from source_ when there
 * is one.
 */
#include "platform/engine/bundles/ByteReader.h"

#include <stdexcept>

namespace Engine {

void ByteReader::Fill() {
    // Without a source, ready_ is all there is.
    if (!source_) return;
    buffer_.resize(16 * 1024);
    ready_ = std::span(buffer_).first(source_->Read(buffer_));
}

void ByteReader::Take(std::span<std::byte> room) {
    while (!room.empty()) {
        std::size_t count = std::min(room.size(), ready_.size());
        if (count > 0) {
            std::copy_n(ready_.begin(), count, room.begin());
            ready_ = ready_.subspan(count);
        } else if (source_ && room.size() >= buffer_.size() && !buffer_.empty()) {
            // A rest at least as large as the buffer, such as 40 KiB against 16, goes straight to
            // its destination. Read may give less; the loop then continues.
            count = source_->Read(room);
            if (count == 0) throw std::invalid_argument("The bundle ends too early");
        } else {
            Fill();
            if (ready_.empty()) throw std::invalid_argument("The bundle ends too early");
        }
        room = room.subspan(count);
    }
}

bool ByteReader::TakeBool() {
    const auto value = Take<std::uint8_t>();
    if (value > 1) throw std::invalid_argument("A switch in the bundle is neither on nor off");
    return value == 1;
}

std::string ByteReader::TakeText() {
    std::string text;
    TakeRow(
        Take<std::uint32_t>(), 1, [&](std::size_t size) { text.resize(size); },
        [&] { return std::as_writable_bytes(std::span(text)); });
    return text;
}

std::vector<std::byte> ByteReader::TakeBytes() {
    std::vector<std::byte> bytes;
    TakeRow(
        Take<std::uint32_t>(), 1, [&](std::size_t size) { bytes.resize(size); },
        [&] { return std::span(bytes); });
    return bytes;
}

std::span<const std::byte> ByteReader::Skip(std::size_t count) {
    // Does not refill: the result points into the memory behind ready_, and a later Fill would
    // overwrite buffered bytes.
    if (count > ready_.size()) throw std::invalid_argument("The bundle ends too early");
    const auto skipped = ready_.first(count);
    ready_ = ready_.subspan(count);
    return skipped;
}

bool ByteReader::IsAtEnd() {
    // May read from the source; the bytes stay in ready_ for the next Take.
    if (ready_.empty()) Fill();
    return ready_.empty();
}

}  // namespace Engine
