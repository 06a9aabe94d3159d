#pragma once

#include <algorithm>
#include <cstddef>
#include <span>
#include <utility>
#include <vector>

namespace Engine {

// Where the bytes of a bundle come from: a file, an archive, memory.
class IByteSource {
public:
    virtual ~IByteSource() = default;

    // Writes the next bytes to the beginning of `room`, which they need not fill, and returns their count. 0
    // only at the end. May throw.
    virtual std::size_t Read(std::span<std::byte> room) = 0;
};

// Bytes in memory.
class ByteSource final : public IByteSource {
public:
    explicit ByteSource(std::vector<std::byte> bytes) : bytes_(std::move(bytes)), rest_(bytes_) {}
    // `bytes` must exist as long as this object.
    explicit ByteSource(std::span<const std::byte> bytes) : rest_(bytes) {}

    std::size_t Read(std::span<std::byte> room) override {
        const std::size_t count = std::min(room.size(), rest_.size());
        std::copy_n(rest_.begin(), count, room.begin());
        rest_ = rest_.subspan(count);
        return count;
    }

private:
    const std::vector<std::byte> bytes_;
    std::span<const std::byte> rest_;
};

}  // namespace Engine
