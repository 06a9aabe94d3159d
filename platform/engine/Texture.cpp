/*
 * Finds the pixel size of a PNG or JPEG picture from its header, without decoding the picture.
 * Read tries both formats, rejects unusable sizes and keeps a copy of the bytes.
 */
#include "platform/engine/Texture.h"

#include <algorithm>
#include <array>

namespace Engine {

namespace {

using Bytes = std::span<const std::uint8_t>;

// Both formats store the high byte first: 0x01 0x90 gives 400. The caller checks the range.
int Read16(Bytes bytes, std::size_t position) {
    return bytes[position] << 8 | bytes[position + 1];
}

bool ReadPngSize(Bytes file, Texture& texture) {
    constexpr std::array<std::uint8_t, 8> kSignature = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n'};
    if (file.size() < 24 || !std::equal(kSignature.begin(), kSignature.end(), file.begin())) return false;
    texture.width = Read16(file, 16) << 16 | Read16(file, 18);
    texture.height = Read16(file, 20) << 16 | Read16(file, 22);
    return true;
}

// A JPEG file consists of segments: 0xff, a marker, a length that counts itself, data. The size stands in the
// one that begins the frame.
bool ReadJpegSize(Bytes file, Texture& texture) {
    if (file.size() < 4 || file[0] != 0xff || file[1] != 0xd8) return false;
    // The nine bytes reach up to the width, the last field read below.
    for (std::size_t segment = 2; segment + 9 <= file.size() && file[segment] == 0xff;) {
        const int marker = file[segment + 1];
        const bool isOther = marker == 0xc4 || marker == 0xc8 || marker == 0xcc;
        if (marker >= 0xc0 && marker <= 0xcf && !isOther) {
            texture.height = Read16(file, segment + 5);
            texture.width = Read16(file, segment + 7);
            return true;
        }
        // The length leaves out the two marker bytes: a segment at 2 with length 16 is followed by
        // one at 20.
        segment += 2 + static_cast<std::size_t>(Read16(file, segment + 2));
    }
    return false;
}

}  // namespace

std::shared_ptr<const Texture> Texture::Read(std::span<const std::uint8_t> file) {
    Texture texture;
    if (!ReadPngSize(file, texture) && !ReadJpegSize(file, texture)) return nullptr;
    // A PNG size with its top bit set arrives here as a negative number.
    if (texture.width <= 0 || texture.height <= 0) return nullptr;
    texture.file.assign(file.begin(), file.end());
    return std::make_shared<const Texture>(std::move(texture));
}

}  // namespace Engine
