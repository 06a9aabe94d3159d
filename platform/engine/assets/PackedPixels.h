#pragma once

#include <cstddef>
#include <span>
#include <vector>

namespace Engine {

// The pixels of a picture as bundles bring them: a zlib stream, some thirty times as small. It never changes,
// so any thread can unpack it.
class PackedPixels {
public:
    explicit PackedPixels(std::vector<std::byte> stream) : stream_(std::move(stream)) {}
    static std::vector<std::byte> Pack(std::span<const std::byte> pixels);

    // Whether a stream of this length can hold so many bytes. Nobody takes memory for others.
    bool CanHold(std::size_t size) const noexcept;
    // std::invalid_argument when they are damaged, or fewer.
    std::vector<std::byte> Unpack(std::size_t size) const;

    const std::vector<std::byte>& Stream() const noexcept { return stream_; }

private:
    const std::vector<std::byte> stream_;
};

}  // namespace Engine
