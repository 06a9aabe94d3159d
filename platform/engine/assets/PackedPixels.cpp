#include "platform/engine/assets/PackedPixels.h"

#include <stdexcept>

#include "platform/engine/bundles/Inflater.h"

namespace Engine {

std::vector<std::byte> PackedPixels::Pack(std::span<const std::byte> pixels) {
    return Deflate(pixels);
}

bool PackedPixels::CanHold(std::size_t size) const noexcept {
    constexpr std::size_t MostForOne = 1032;  // the best ratio of zlib, for zeros
    return size / MostForOne <= stream_.size();
}

std::vector<std::byte> PackedPixels::Unpack(std::size_t size) const {
    ByteSource source{std::span(stream_)};
    Inflater unpacked(source);
    std::vector<std::byte> pixels(size);
    for (std::span<std::byte> room = pixels; !room.empty();) {
        const std::size_t count = unpacked.Read(room);
        if (count == 0) throw std::invalid_argument("The picture has too few pixels");
        room = room.subspan(count);
    }
    return pixels;
}

}  // namespace Engine
