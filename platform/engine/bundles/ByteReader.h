#pragma once

#include <cstdint>
#include <string>
#include <type_traits>

#include "platform/engine/bundles/IByteSource.h"

namespace Engine {

// Reads values from bytes. What they do not have, or cannot be, is std::invalid_argument. Memory grows with
// the bytes that come, whatever lengths stand before them.
class ByteReader {
public:
    explicit ByteReader(IByteSource& source) : source_(&source) {}
    explicit ByteReader(std::span<const std::byte> bytes) : ready_(bytes) {}

    void Take(std::span<std::byte> room);
    template <class T>
    requires std::is_arithmetic_v<T> T Take() {
        T value;
        Take(std::as_writable_bytes(std::span(&value, 1)));
        return value;
    }
    bool TakeBool();
    std::string TakeText();
    // The bytes that follow their number.
    std::vector<std::byte> TakeBytes();
    // `resize` makes a list so many items long, and `bytes` gives its bytes.
    template <class Resize, class Bytes>
    void TakeRow(std::size_t count, std::size_t itemSize, const Resize& resize, const Bytes& bytes) {
        constexpr std::size_t step = 1 << 16;
        resize(0);
        for (std::size_t there = 0; there < count;) {
            // In proportion to what has come already, so that a wrong number ends soon. Small steps would
            // copy pictures again and again.
            const std::size_t next = std::min(count - there, std::max(there * 15, step / itemSize + 1));
            resize(there + next);
            Take(bytes().subspan(there * itemSize));
            there += next;
        }
    }

    // Of bytes that are there already, those that were not taken yet.
    std::span<const std::byte> Rest() const noexcept { return ready_; }
    // Leaves out bytes that are there, and gives them.
    std::span<const std::byte> Skip(std::size_t count);
    bool IsAtEnd();

private:
    void Fill();

    IByteSource* source_ = nullptr;
    std::vector<std::byte> buffer_;
    std::span<const std::byte> ready_;
};

}  // namespace Engine
