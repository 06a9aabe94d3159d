#pragma once

#include <cstddef>
#include <cstdint>

namespace Graphics {

// How pixels lie in memory: rows from the bottom up, without gaps. Formats from Etc1 on are packed: they
// compress blocks of pixels.
enum class PixelFormat : std::uint8_t {
    Rgba8,
    Alpha8,   // one byte of alpha; the colour is white
    Etc1,     // RGB
    Etc2,     // RGBA
    Astc4x4,  // RGBA
    Pvrtc2,   // RGBA, 2 bits a pixel
    Bc1,      // RGB
    Bc3,      // RGBA
};

// The size in bytes of a picture. Both sides must be above 0.
constexpr std::size_t BytesOf(PixelFormat format, int width, int height) {
    const auto blocks = [&](int blockWidth, int blockHeight, std::size_t least, std::size_t bytes) {
        const auto along = [&](int side, int block) {
            const auto count = (static_cast<std::size_t>(side) + static_cast<std::size_t>(block) - 1) /
                               static_cast<std::size_t>(block);
            return count < least ? least : count;
        };
        return along(width, blockWidth) * along(height, blockHeight) * bytes;
    };
    switch (format) {
        case PixelFormat::Rgba8:
            return blocks(1, 1, 1, 4);
        case PixelFormat::Alpha8:
            return blocks(1, 1, 1, 1);
        case PixelFormat::Etc1:
        case PixelFormat::Bc1:
            return blocks(4, 4, 1, 8);
        case PixelFormat::Etc2:
        case PixelFormat::Astc4x4:
        case PixelFormat::Bc3:
            return blocks(4, 4, 1, 16);
        case PixelFormat::Pvrtc2:
            return blocks(8, 4, 2, 8);
    }
    return 0;
}
constexpr bool IsPacked(PixelFormat format) {
    return format >= PixelFormat::Etc1;
}

}  // namespace Graphics
