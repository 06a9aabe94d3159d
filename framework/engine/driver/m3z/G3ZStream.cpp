#include "framework/engine/driver/m3z/G3ZStream.h"

#include "framework/core/stream/GZipStream.h"
#include "framework/io/files/StreamReads.h"
#include "framework/io/stream/FixedEdian.h"
#include "platform/engine/assets/Texture.h"

namespace Varnis::Engine3D::Src::M3Z {

namespace {

// Has room for a picture and its alpha, both as large as they can be. There has to be a limit, since a small
// file can unpack to a very long row of equal bytes.
constexpr std::size_t LargestSize =
    2 * Graphics::BytesOf(Graphics::PixelFormat::Rgba8, Engine::Texture::LargestSide,
                          Engine::Texture::LargestSide + 1);

}  // namespace

AllocWrap<PooledMemoryStream> G3ZStream::AllocDecompressToStream(std::span<const std::uint8_t> data) {
    constexpr std::int32_t block = 65536;
    IO::MemoryStream input(data);
    input.SetPosition(4);  // the first four bytes have no meaning
    const std::uint32_t size = IO::LittleEdian::GetU32(input);
    if (size > LargestSize) throw InvalidDataException("The textures are too large");
    IO::GZipStream inflated(IO::Borrow(input), IO::CompressionMode::Decompress, IO::CompressionFormat::ZLib);
    auto unpacked = MemoryStreamObjectPool::AllocAutoRelease();
    IO::IOUtil::ReadTo(
        inflated, *unpacked, size, [](std::int32_t) { return true; }, block);
    unpacked->SetPosition(0);
    return unpacked;
}

}  // namespace Varnis::Engine3D::Src::M3Z
