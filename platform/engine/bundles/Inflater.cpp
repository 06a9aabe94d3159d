/*
 * Unpacks and packs zlib streams. Inflater pulls packed bytes through its own buffer when zlib has
 * used up the last ones, and what is left in the buffer serves the next Read. Deflate does the
 * reverse in one call, with all bytes in memory.
 */
#include "platform/engine/bundles/Inflater.h"

#include <limits>
#include <stdexcept>

namespace Engine {

namespace {

// zlib counts with 32 bits.
uInt CountFor(std::size_t size) {
    return static_cast<uInt>(std::min<std::size_t>(size, std::numeric_limits<uInt>::max()));
}

Bytef* ForZlib(const std::byte* bytes) {
    return reinterpret_cast<Bytef*>(const_cast<std::byte*>(bytes));
}

}  // namespace

Inflater::Inflater(IByteSource& packed) : packed_(packed) {
    if (inflateInit(&stream_) != Z_OK) throw std::bad_alloc();
}

std::size_t Inflater::Read(std::span<std::byte> room) {
    const uInt wanted = CountFor(room.size());
    stream_.next_out = ForZlib(room.data());
    stream_.avail_out = wanted;
    // zlib can use up input without giving a byte, for example in the header of the stream.
    // Returning 0 then would look like the end, so the loop goes on until something comes out.
    while (stream_.avail_out == wanted && wanted > 0 && !isAtEnd_) {
        if (stream_.avail_in == 0) {
            stream_.next_in = ForZlib(buffer_.data());
            stream_.avail_in = CountFor(packed_.Read(buffer_));
            if (stream_.avail_in == 0) throw std::invalid_argument("The bundle ends too early");
        }
        const int result = inflate(&stream_, Z_NO_FLUSH);
        isAtEnd_ = result == Z_STREAM_END;
        if (result != Z_OK && !isAtEnd_) throw std::invalid_argument("The bundle is damaged");
    }
    return wanted - stream_.avail_out;
}

std::vector<std::byte> Deflate(std::span<const std::byte> bytes) {
    // This is room for the worst case. `size` goes in as that room and comes out as the real
    // length.
    std::vector<std::byte> packed(compressBound(bytes.size()));
    uLongf size = packed.size();
    if (compress2(ForZlib(packed.data()), &size, ForZlib(bytes.data()), bytes.size(),
                  Z_DEFAULT_COMPRESSION) != Z_OK)
        throw std::bad_alloc();
    packed.resize(size);
    return packed;
}

}  // namespace Engine
