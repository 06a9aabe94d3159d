#include "framework/core/stream/MemoryStream.h"

#include <algorithm>
#include <string>

#include "framework/core/base/Exceptions.h"

namespace Varnis::IO {

namespace {

std::size_t RequireNotNegative(std::int64_t value, const char* name) {
    if (value < 0) throw ArgumentException(std::string(name) + " of a memory stream cannot be negative.");
    return static_cast<std::size_t>(value);
}

}  // namespace

MemoryStream::MemoryStream(std::int64_t capacity) {
    SetCapacity(capacity);
}

MemoryStream::MemoryStream(std::span<std::uint8_t> buffer)
    : MemoryStream(buffer, 0, static_cast<std::int64_t>(buffer.size())) {}

MemoryStream::MemoryStream(std::span<std::uint8_t> buffer, std::int64_t index, std::int64_t count)
    : buffer_(buffer),
      origin_(RequireNotNegative(index, "The index")),
      capacity_(RequireNotNegative(count, "The count")),
      length_(capacity_),
      expandable_(false) {
    if (origin_ > buffer.size() || capacity_ > buffer.size() - origin_)
        throw ArgumentException("The range of a memory stream lies outside its array.");
}

std::size_t MemoryStream::Read(std::span<std::uint8_t> buffer) {
    RequireOpen();
    if (position_ >= length_) return 0;
    const std::size_t count = std::min(buffer.size(), length_ - position_);
    std::copy_n(buffer_.data() + origin_ + position_, count, buffer.data());
    position_ += count;
    return count;
}

int MemoryStream::ReadByte() {
    RequireOpen();
    return position_ < length_ ? buffer_[origin_ + position_++] : -1;
}

void MemoryStream::Write(std::span<const std::uint8_t> data) {
    RequireOpen();
    if (data.empty()) return;
    const std::size_t end = position_ + data.size();
    if (end > length_) Extend(end);
    std::copy_n(data.data(), data.size(), buffer_.data() + origin_ + position_);
    position_ = end;
}

void MemoryStream::WriteByte(std::uint8_t value) {
    RequireOpen();
    if (position_ >= length_) Extend(position_ + 1);
    buffer_[origin_ + position_++] = value;
}

std::int64_t MemoryStream::Position() const {
    RequireOpen();
    return static_cast<std::int64_t>(position_);
}

void MemoryStream::SetPosition(std::int64_t position) {
    RequireOpen();
    position_ = RequireNotNegative(position, "The position");
}

std::int64_t MemoryStream::Length() const {
    RequireOpen();
    return static_cast<std::int64_t>(length_);
}

void MemoryStream::SetLength(std::int64_t length) {
    RequireOpen();
    const std::size_t wanted = RequireNotNegative(length, "The length");
    if (wanted > capacity_) Grow(wanted);
    if (wanted > length_) std::fill_n(buffer_.data() + origin_ + length_, wanted - length_, 0);
    length_ = wanted;
    position_ = std::min(position_, length_);
}

std::int64_t MemoryStream::Capacity() const {
    RequireOpen();
    return static_cast<std::int64_t>(capacity_);
}

void MemoryStream::SetCapacity(std::int64_t capacity) {
    RequireOpen();
    const std::size_t wanted = RequireNotNegative(capacity, "The capacity");
    if (wanted == capacity_) return;
    if (!expandable_) throw NotSupportedException("Memory stream is not expandable.");
    if (wanted < length_)
        throw ArgumentException("The capacity of a memory stream cannot be below its length.");
    auto replacement = std::make_unique_for_overwrite<std::uint8_t[]>(wanted);
    std::copy_n(buffer_.data(), length_, replacement.get());
    owned_ = std::move(replacement);
    buffer_ = {owned_.get(), wanted};
    capacity_ = wanted;
}

void MemoryStream::RequireOpen() const {
    if (!open_) throw ObjectDisposedException("Cannot access a closed stream.");
}

void MemoryStream::Grow(std::size_t capacity) {
    constexpr std::size_t kSmallest = 256;
    const std::size_t comfortable = expandable_ ? std::max({capacity, capacity_ * 2, kSmallest}) : capacity;
    SetCapacity(static_cast<std::int64_t>(comfortable));
}

void MemoryStream::Extend(std::size_t end) {
    if (end > capacity_) Grow(end);
    if (position_ > length_) std::fill_n(buffer_.data() + origin_ + length_, position_ - length_, 0);
    length_ = end;
}

}  // namespace Varnis::IO
