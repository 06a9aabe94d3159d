/*
 * Keeps a stream of bytes in memory, either in a block of its own that can grow or in a fixed
 * range of the caller's array. Small reads and writes go straight through window_, a set of
 * pointers into that memory; whatever it refuses takes the slower path, which checks the state,
 * grows the block and fills gaps. Code that changes the memory, position or length must set the
 * window anew through SetWindow, after begin_ and capacity_ are right.
 */
#include "framework/core/stream/MemoryStream.h"

#include <string>
#include <utility>

#include "framework/core/base/Throw.h"

namespace Varnis::IO {

namespace {

[[noreturn, gnu::cold, gnu::noinline]] void RefuseNegative(const char* name) {
    throw ArgumentException(std::string(name) + " of a memory stream cannot be negative.");
}

// The check has to precede the cast, which would turn -1 into a huge size.
std::size_t RequireNotNegative(std::int64_t value, const char* name) {
    if (value < 0) RefuseNegative(name);
    return static_cast<std::size_t>(value);
}

}  // namespace

MemoryStream::MemoryStream(std::int64_t capacity) {
    SetCapacity(capacity);
}

MemoryStream::MemoryStream(std::span<std::uint8_t> buffer)
    : MemoryStream(buffer, 0, static_cast<std::int64_t>(buffer.size())) {}

MemoryStream::MemoryStream(std::span<std::uint8_t> buffer, std::int64_t index, std::int64_t count)
    : buffer_(buffer), capacity_(RequireNotNegative(count, "The count")), expandable_(false) {
    const std::size_t start = RequireNotNegative(index, "The index");
    // Written without index + count, which could overflow. With 10 bytes and index 4, the count
    // may be 6 at most.
    if (start > buffer.size() || capacity_ > buffer.size() - start)
        throw ArgumentException("The range of a memory stream lies outside its array.");
    begin_ = buffer.data() + start;
    SetWindow(0, capacity_);
}

std::size_t MemoryStream::Read(std::span<std::uint8_t> buffer) {
    RequireOpen();
    const std::size_t position = Reached();
    const std::size_t length = Size();
    // The position may lie beyond the end, and then the unsigned subtraction below would wrap
    // around.
    if (position >= length) return 0;
    const std::size_t count = std::min(buffer.size(), length - position);
    std::copy_n(window_.Read(count), count, buffer.data());
    return count;
}

int MemoryStream::ReadByte() {
    const std::uint8_t* byte = window_.Read(1);
    // Checked only on failure, because closing leaves a window with nothing to read. On an open
    // stream, null means the end.
    if (byte == nullptr) RequireOpen();
    return byte != nullptr ? *byte : -1;
}

void MemoryStream::Write(std::span<const std::uint8_t> data) {
    std::copy_n(data.data(), data.size(), MakePlace(data.size()));
}

void MemoryStream::WriteByte(std::uint8_t value) {
    *MakePlace(1) = value;
}

std::int64_t MemoryStream::Position() const {
    RequireOpen();
    return static_cast<std::int64_t>(Reached());
}

void MemoryStream::SetPosition(std::int64_t position) {
    RequireOpen();
    SetWindow(RequireNotNegative(position, "The position"), Size());
}

std::int64_t MemoryStream::Length() const {
    RequireOpen();
    return static_cast<std::int64_t>(Size());
}

void MemoryStream::SetLength(std::int64_t length) {
    RequireOpen();
    if (!writable_) throw NotSupportedException("Memory stream is not writable.");
    const std::size_t wanted = RequireNotNegative(length, "The length");
    const std::size_t old = Size();
    if (wanted > capacity_) Grow(wanted);
    // Bytes behind the old length may be uninitialised or left from longer content: after going
    // from 8 to 3 and back to 8, bytes 3 to 7 must read as 0.
    if (wanted > old) std::fill(begin_ + old, begin_ + wanted, 0);
    SetWindow(std::min(Reached(), wanted), wanted);
}

std::int64_t MemoryStream::Capacity() const {
    RequireOpen();
    return static_cast<std::int64_t>(capacity_);
}

void MemoryStream::SetCapacity(std::int64_t capacity) {
    RequireOpen();
    const std::size_t wanted = RequireNotNegative(capacity, "The capacity");
    // Lets a stream over a fixed array accept the capacity it already has.
    if (wanted == capacity_) return;
    if (!expandable_) throw NotSupportedException("Memory stream is not expandable.");
    // Both are read before the memory is replaced, since the window still points into the old
    // block.
    const std::size_t position = Reached();
    const std::size_t length = Size();
    if (wanted < length)
        throw ArgumentException("The capacity of a memory stream cannot be below its length.");
    auto replacement = std::make_unique_for_overwrite<std::uint8_t[]>(wanted);
    std::copy_n(begin_, length, replacement.get());
    // Frees the old block, so the copy must be done by now. If the allocation fails, the stream is
    // unchanged.
    owned_ = std::move(replacement);
    buffer_ = {owned_.get(), wanted};
    begin_ = owned_.get();
    capacity_ = wanted;
    SetWindow(position, length);
}

void MemoryStream::Disposing() {
    SetWindow(Size(), Size());
    // Must follow SetWindow, which opens the window for writing again. With no room left in it,
    // later calls reach RequireOpen.
    window_.writeEnd_ = begin_;
    open_ = false;
}

void MemoryStream::RequireOpen() const {
    if (!open_) Throw<ObjectDisposedException>("Cannot access a closed stream.");
}

void MemoryStream::SetWindow(std::size_t position, std::size_t length) {
    // The cursor cannot pass the end, so gap_ keeps the rest: position 12 with length 10 gives
    // cursor 10 and gap 2. A gap also closes the window for writing, which sends the next write to
    // MakePlace to fill it.
    const std::size_t cursor = std::min(position, length);
    gap_ = position - cursor;
    window_.cursor_ = begin_ + cursor;
    window_.readEnd_ = begin_ + length;
    window_.writeEnd_ = writable_ && gap_ == 0 ? begin_ + capacity_ : begin_;
}

// Returns where the caller must put count bytes and moves the position behind them.
std::uint8_t* MemoryStream::MakePlace(std::size_t count) {
    if (std::uint8_t* place = window_.Write(count)) return place;
    RequireOpen();
    if (!writable_) throw NotSupportedException("Memory stream is not writable.");
    if (count == 0) return nullptr;
    const std::size_t position = Reached();
    const std::size_t length = Size();
    const std::size_t end = position + count;
    if (end > capacity_) Grow(end);
    // With length 3 and position 5, bytes 3 and 4 become 0 before the new data.
    if (position > length) std::fill(begin_ + length, begin_ + position, 0);
    SetWindow(end, std::max(end, length));
    return begin_ + position;
}

void MemoryStream::Grow(std::size_t capacity) {
    constexpr std::size_t kSmallest = 256;
    // Doubling keeps many small writes cheap: from 256 bytes, a need of 300 gives 512 and one of
    // 2000 gives 2000. A fixed stream passes the bare need on, and SetCapacity refuses it.
    const std::size_t comfortable = expandable_ ? std::max({capacity, capacity_ * 2, kSmallest}) : capacity;
    SetCapacity(static_cast<std::int64_t>(comfortable));
}

}  // namespace Varnis::IO
