#pragma once

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

// The bytes around a memory stream's position, for readers and writers of single values that cannot afford a
// virtual call for each. The position itself is kept here, so the stream and the users of its window always
// agree on it.
class MemoryWindow {
public:
    // The next `count` bytes; the position moves behind them. Null, without a move, when fewer are left: the
    // stream's own Read then decides what happens.
    const std::uint8_t* Read(std::size_t count) noexcept {
        const std::uint8_t* place = Peek(count);
        if (place != nullptr) cursor_ += count;
        return place;
    }
    // The next `count` bytes without a move; null when fewer are left.
    const std::uint8_t* Peek(std::size_t count) const noexcept {
        return readEnd_ - cursor_ >= static_cast<std::ptrdiff_t>(count) ? cursor_ : nullptr;
    }
    // How many bytes there are to read.
    std::size_t Left() const noexcept { return readEnd_ > cursor_ ? readEnd_ - cursor_ : 0; }

    // The place of the next `count` bytes, which the caller has to fill; the position moves behind them.
    // Null, without a move, when the stream has to grow first or cannot be written: then use its own Write.
    std::uint8_t* Write(std::size_t count) noexcept {
        std::uint8_t* place = Room(count);
        if (place != nullptr) cursor_ += count;
        return place;
    }
    // The place of the next `count` bytes without a move. What the caller puts there counts as written once
    // Write has moved behind it.
    std::uint8_t* Room(std::size_t count) const noexcept {
        return writeEnd_ - cursor_ >= static_cast<std::ptrdiff_t>(count) ? cursor_ : nullptr;
    }

private:
    friend class MemoryStream;

    std::uint8_t* cursor_ = nullptr;
    // Writing moves the cursor beyond readEnd_; the stream then ends at the cursor.
    std::uint8_t* readEnd_ = nullptr;
    std::uint8_t* writeEnd_ = nullptr;
};

// A stream in memory that shows its buffer. One made without an array grows as it is written to.
class MemoryStream : public Stream {
public:
    MemoryStream() = default;
    explicit MemoryStream(std::int64_t capacity);

    // Over the given array, which stays the caller's and must outlive the stream. Length and capacity are
    // those of the array, or of its `count` bytes from `index`; writing behind them raises
    // NotSupportedException.
    explicit MemoryStream(std::span<std::uint8_t> buffer);
    MemoryStream(std::span<std::uint8_t> buffer, std::int64_t index, std::int64_t count);
    // Over bytes that are only read; writing raises NotSupportedException. A constant array is passed as
    // std::span(array).
    explicit MemoryStream(std::same_as<std::span<const std::uint8_t>> auto buffer)
        : MemoryStream(std::span(const_cast<std::uint8_t*>(buffer.data()), buffer.size())) {
        writable_ = false;
        SetWindow(0, capacity_);
    }

    std::size_t Read(std::span<std::uint8_t> buffer) final;
    int ReadByte() final;
    void Write(std::span<const std::uint8_t> data) final;
    void WriteByte(std::uint8_t value) final;

    std::int64_t Position() const final;
    void SetPosition(std::int64_t position) final;
    std::int64_t Length() const final;
    // A position behind the new end moves back to it.
    void SetLength(std::int64_t length) final;

    std::int64_t Capacity() const;
    // Never below the length. The data is kept, but spans of the buffer become invalid.
    void SetCapacity(std::int64_t capacity);
    // Makes room for `count` bytes from the position on.
    void Expand(std::int64_t count) { SetCapacity(std::max(Capacity(), Position() + count)); }

    // The whole array, also of a stream over a part of it and of a closed one. Good until the capacity
    // changes.
    std::span<const std::uint8_t> Buffer() const noexcept { return buffer_; }

    // The stream's bytes from its start to its length, in place and as a copy.
    std::span<const std::uint8_t> Data() const noexcept { return {begin_, Size()}; }
    std::vector<std::uint8_t> ToArray() const { return {Data().begin(), Data().end()}; }

    // Lives as long as the stream. After the stream is closed, the window is empty.
    MemoryWindow& Window() noexcept { return window_; }

protected:
    void Disposing() override;

private:
    void RequireOpen() const;
    std::size_t Size() const noexcept {
        return static_cast<std::size_t>(std::max(window_.cursor_, window_.readEnd_) - begin_);
    }
    std::size_t Reached() const noexcept { return static_cast<std::size_t>(window_.cursor_ - begin_) + gap_; }
    void SetWindow(std::size_t position, std::size_t length);
    // The place of the next `count` bytes, to be filled at once. The position is behind them already.
    std::uint8_t* MakePlace(std::size_t count);
    void Grow(std::size_t capacity);

    std::unique_ptr<std::uint8_t[]> owned_;
    std::span<std::uint8_t> buffer_;
    // The stream's own part of the array. Positions and lengths count from here.
    std::uint8_t* begin_ = nullptr;
    std::size_t capacity_ = 0;

    MemoryWindow window_;
    // How far the position lies behind the end. The cursor then waits at the end, and the window is shut for
    // writing, so that Write fills the gap.
    std::size_t gap_ = 0;

    bool expandable_ = true;
    bool writable_ = true;
    bool open_ = true;
};

}  // namespace Varnis::IO
