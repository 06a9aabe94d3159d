/*
 * Appends numbers, counts, texts and blocks to one growing vector, each in the form it has in
 * memory, with nothing between them to tell their types. The bytes can therefore only be read back
 * in the same order and with the same types.
 */
#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>
#include <stdexcept>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Engine {

// Collects bytes in the form that ByteReader reads.
class ByteWriter {
public:
    void Put(std::span<const std::byte> bytes) { bytes_.insert(bytes_.end(), bytes.begin(), bytes.end()); }
    template <class T>
    requires std::is_arithmetic_v<T>
    void Put(T value) { Put(std::as_bytes(std::span(&value, 1))); }
    // A count travels as 32 bits. Without the check, 4294967296 would be cut to 0.
    void PutCount(std::size_t count) {
        if (count > std::numeric_limits<std::uint32_t>::max())
            throw std::invalid_argument("This is too long for a bundle");
        Put(static_cast<std::uint32_t>(count));
    }
    void PutText(std::string_view text) { PutBytes(std::as_bytes(std::span(text))); }
    // Puts the count of the bytes before them.
    void PutBytes(std::span<const std::byte> bytes) {
        PutCount(bytes.size());
        Put(bytes);
    }

    const std::vector<std::byte>& Bytes() const noexcept { return bytes_; }

private:
    std::vector<std::byte> bytes_;
};

}  // namespace Engine
