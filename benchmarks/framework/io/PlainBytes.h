/*
 * Copies numbers in the byte order of the machine, without padding, tags or lengths, so a reader
 * must ask for the same types in the same order. The writer owns a buffer that doubles when it is
 * full, and the reader views bytes that others own. With UseVLQ, PutV and GetV pass integers
 * through VLQEdian and store seven bits per byte; otherwise they act like Put and Get.
 */
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/io/stream/VLQEdian.h"

// A writer and a reader that only copy numbers into and out of a buffer: the yardstick for the streams.
namespace Samples {

template <bool UseVLQ>
class PlainWriter {
public:
    template <class T>
    void Put(T value) {
        // In a new writer both pointers are null, so the room is 0 and the first Put allocates.
        if (static_cast<std::size_t>(end_ - cursor_) < sizeof(T)) Grow(sizeof(T));
        std::memcpy(cursor_, &value, sizeof(T));
        cursor_ += sizeof(T);
    }
    template <class T>
    void PutV(T value) {
        if constexpr (UseVLQ) {
            std::uint64_t code = Varnis::IO::VLQEdian::ToCode(value);
            // Low bits go first, and a set top bit means that more follows. A code of 300 gives
            // 0xAC, then 300 >> 7 = 2 gives 0x02. A code of 0 still takes one byte.
            for (; code >= 0x80; code >>= 7) Put(static_cast<std::uint8_t>(code | 0x80));
            Put(static_cast<std::uint8_t>(code));
        } else {
            Put(value);
        }
    }

    // Returns the place of the next `count` bytes. Fill them, then call Pass with their number.
    std::uint8_t* Room(std::size_t count) {
        if (static_cast<std::size_t>(end_ - cursor_) < count) Grow(count);
        return cursor_;
    }
    // Checks nothing: `count` may not exceed what Room was asked for.
    void Pass(std::size_t count) { cursor_ += count; }

    // Keeps the memory, so the next pass of equal size allocates nothing. A span from Data then
    // shows bytes that are about to be overwritten.
    void Reset() { cursor_ = buffer_.get(); }
    std::span<const std::uint8_t> Data() const { return {buffer_.get(), cursor_}; }

private:
    [[gnu::noinline]] void Grow(std::size_t count) {
        // Has to be read before buffer_ is replaced, because it is the distance from the old start
        // to the old cursor.
        const std::size_t used = Data().size();
        // Adding `count` makes the request fit even when doubling is not enough: with 4 bytes used
        // and 8 wanted, the size is 16.
        const std::size_t size = 2 * used + count;
        auto larger = std::make_unique<std::uint8_t[]>(size);
        // At the first growth there is no old buffer, and memcpy must not get a null pointer.
        if (used > 0) std::memcpy(larger.get(), buffer_.get(), used);
        buffer_ = std::move(larger);
        cursor_ = buffer_.get() + used;
        end_ = buffer_.get() + size;
    }

    std::unique_ptr<std::uint8_t[]> buffer_;
    std::uint8_t* cursor_ = nullptr;
    std::uint8_t* end_ = nullptr;
};

template <bool UseVLQ>
class PlainReader {
public:
    explicit PlainReader(std::span<const std::uint8_t> data) : data_(data) { Reset(); }

    template <class T>
    T Get() {
        if (static_cast<std::size_t>(end_ - cursor_) < sizeof(T)) throw Varnis::EOFException();
        T value;
        // Values lie packed and may be unaligned, so they are copied out and not read through a
        // cast pointer.
        std::memcpy(&value, cursor_, sizeof(T));
        cursor_ += sizeof(T);
        return value;
    }
    template <class T>
    T GetV() {
        if constexpr (UseVLQ) {
            std::uint64_t code = 0;
            for (int shift = 0;; shift += 7) {
                const auto byte = Get<std::uint8_t>();
                // Undoes the loop of PutV: 0xAC gives 44, then 0x02 gives 2 << 7 = 256, together
                // 300.
                code |= static_cast<std::uint64_t>(byte & 0x7F) << shift;
                if (byte < 0x80) return Varnis::IO::VLQEdian::FromCode<T>(code);
            }
        } else {
            return Get<T>();
        }
    }

    std::span<const std::uint8_t> GetBytes(std::size_t count) {
        if (static_cast<std::size_t>(end_ - cursor_) < count) throw Varnis::EOFException();
        // Returns a view into the source without a copy, valid as long as the source is, and moves
        // the cursor behind it.
        return {std::exchange(cursor_, cursor_ + count), count};
    }

    void Reset() {
        cursor_ = data_.data();
        end_ = cursor_ + data_.size();
    }

private:
    std::span<const std::uint8_t> data_;
    const std::uint8_t* cursor_ = nullptr;
    const std::uint8_t* end_ = nullptr;
};

}  // namespace Samples
