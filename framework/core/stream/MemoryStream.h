#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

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

    std::size_t Read(std::span<std::uint8_t> buffer) override;
    int ReadByte() override;
    void Write(std::span<const std::uint8_t> data) override;
    void WriteByte(std::uint8_t value) override;

    std::int64_t Position() const override;
    void SetPosition(std::int64_t position) override;
    std::int64_t Length() const override;
    // A position behind the new end moves back to it.
    void SetLength(std::int64_t length) override;

    std::int64_t Capacity() const;
    // Never below the length. The data survives; spans of the buffer do not.
    void SetCapacity(std::int64_t capacity);

    // The whole array, also of a stream over a part of it and of a closed one. Good until the capacity
    // changes.
    std::span<std::uint8_t> Buffer() noexcept { return buffer_; }
    std::span<const std::uint8_t> Buffer() const noexcept { return buffer_; }

    // The stream's bytes from its start to its length, in place and as a copy.
    std::span<const std::uint8_t> Data() const noexcept { return buffer_.subspan(origin_, length_); }
    std::vector<std::uint8_t> ToArray() const { return {Data().begin(), Data().end()}; }

protected:
    void Disposing() override { open_ = false; }

private:
    void RequireOpen() const;
    void Grow(std::size_t capacity);
    // Makes room for a write that ends at `end`, and makes the bytes between the old end and the position
    // zeros.
    void Extend(std::size_t end);

    // Offsets below count from origin_, the start of the stream's own part of the array.
    std::unique_ptr<std::uint8_t[]> owned_;
    std::span<std::uint8_t> buffer_;
    std::size_t origin_ = 0;
    std::size_t capacity_ = 0;
    std::size_t length_ = 0;
    std::size_t position_ = 0;
    bool expandable_ = true;
    bool open_ = true;
};

}  // namespace Varnis::IO
