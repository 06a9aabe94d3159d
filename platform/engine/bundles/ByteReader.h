#pragma once

#include <cstdint>
#include <string>
#include <type_traits>

#include "platform/engine/bundles/IByteSource.h"

namespace Engine {

// Reads values from bytes. Throws std::invalid_argument when the bytes end too early or contain an impossible
// value. Memory grows with the bytes that really come, whatever lengths they announce.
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
    // Takes a count and as many bytes.
    std::vector<std::byte> TakeBytes();
    // Reads `count` items into a list. `resize` changes the length of the list, in items, and `bytes` returns
    // its memory.
    template <class Resize, class Bytes>
    void TakeRow(std::size_t count, std::size_t itemSize, const Resize& resize, const Bytes& bytes) {
        constexpr std::size_t step = 1 << 16;
        resize(0);
        for (std::size_t there = 0; there < count;) {
            // The list grows in proportion to what has come already, so that a wrong count soon ends in an
            // error. Smaller steps would copy large pictures too often.
            const std::size_t next = std::min(count - there, std::max(there * 15, step / itemSize + 1));
            resize(there + next);
            Take(bytes().subspan(there * itemSize));
            there += next;
        }
    }

    // The bytes in memory that have not been taken yet.
    std::span<const std::byte> Rest() const noexcept { return ready_; }
    // Skips bytes that are in memory, and returns them.
    std::span<const std::byte> Skip(std::size_t count);
    bool IsAtEnd();

private:
    void Fill();

    IByteSource* source_ = nullptr;
    std::vector<std::byte> buffer_;
    std::span<const std::byte> ready_;
};

}  // namespace Engine
