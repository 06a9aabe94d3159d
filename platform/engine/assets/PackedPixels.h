#pragma once

#include <cstddef>
#include <span>
#include <vector>

namespace Engine {

// The pixels of a picture as bundles store them: a zlib stream, which is about thirty times smaller. It never
// changes, so any thread can unpack it.
class PackedPixels {
public:
    explicit PackedPixels(std::vector<std::byte> stream) : stream_(std::move(stream)) {}
    static std::vector<std::byte> Pack(std::span<const std::byte> pixels);

    // Whether a stream of this length can contain `size` bytes. Checked before memory is taken for them.
    bool CanHold(std::size_t size) const noexcept;
    // Throws std::invalid_argument when the stream is damaged, or contains less than `size` bytes.
    std::vector<std::byte> Unpack(std::size_t size) const;

    const std::vector<std::byte>& Stream() const noexcept { return stream_; }

private:
    const std::vector<std::byte> stream_;
};

}  // namespace Engine
