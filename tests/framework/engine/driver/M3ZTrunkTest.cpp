/*
 * Builds M3Z and G3Z files in memory and checks that they are read correctly and that false
 * lengths end in an exception. Payload makes the head a texture type needs, Container wraps
 * payloads into a file, and Read parses it into trunks whose raw data is then made into textures.
 * Several files carry a small second trunk, which is read correctly only if the first one used up
 * exactly its own bytes.
 */
#include <gtest/gtest.h>

#include "framework/core/stream/GZipStream.h"
#include "framework/engine/driver/m3z/G3ZStream.h"
#include "framework/engine/driver/m3z/M3ZTrunk.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/gui/m3z/Container.h"

namespace Varnis::Engine3D::Src::M3Z {
namespace {

using Graphics::PixelFormat;
using GUI::M3Z::Container;
using Bytes = Container::Bytes;

// The stream is gone when this returns, and often the file too, so the header has to own
// everything its trunks use later.
M3ZHeader Read(const Bytes& file) {
    IO::MemoryStream stream{std::span(file)};
    return M3ZHeader(stream);
}

// Puts the head that this type of texture needs before the bytes.
Bytes Payload(M3ZType type, const Bytes& texture) {
    // Zeros are decoded and encoded again to obtain a head of the right length for the type. The
    // raw data behind it is then cut off and replaced by the texture.
    const Bytes head(1000, 0);
    M3ZTrunkMeta trunk;
    trunk.texDataSize = 1000;
    IO::MemoryStream empty{std::span(head)};
    const auto data = MakeTextureData(type);
    data->Decode(trunk, empty);
    IO::MemoryStream written;
    data->Encode(written);
    Bytes bytes = written.ToArray();
    bytes.resize(bytes.size() - data->RawData().size());
    bytes.insert(bytes.end(), texture.begin(), texture.end());
    return bytes;
}

TEST(M3ZTrunkTest, ReadsEveryKindOfTexture) {
    const struct {
        M3ZType type;
        std::size_t head;
        std::size_t size;  // offset in the head of the number of bytes that follow; 0 if there is none
        PixelFormat format;
    } cases[] = {
        {M3ZType::M3Z_TYPE_PVR1, 52, 20, PixelFormat::Etc1},
        {M3ZType::M3Z_TYPE_PVR2, 52, 20, PixelFormat::Pvrtc2},
        {M3ZType::M3Z_TYPE_PKM1, 16, 0, PixelFormat::Etc1},
        {M3ZType::M3Z_TYPE_ETC2, 16, 0, PixelFormat::Etc2},
        {M3ZType::M3Z_TYPE_ETC1, 68, 64, PixelFormat::Etc1},
        {M3ZType::M3Z_TYPE_ASTC, 16, 0, PixelFormat::Astc4x4},
        {M3ZType::M3Z_TYPE_DXT1, 0, 0, PixelFormat::Bc1},
        {M3ZType::M3Z_TYPE_DXT3, 0, 0, PixelFormat::Bc3},
        {M3ZType::M3Z_TYPE_RGBA8, 0, 0, PixelFormat::Rgba8},
        {M3ZType::M3Z_TYPE_A8, 0, 0, PixelFormat::Alpha8},
        {M3ZType::M3Z_TYPE_BMP, 0, 0, PixelFormat::Rgba8},
        {M3ZType(1), 0, 0, PixelFormat::Rgba8},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(static_cast<std::uint32_t>(one.type));
        Bytes texture(Graphics::BytesOf(one.format, 16, 8));
        // Marks the very last byte, so the check on the loaded texture shows that its end was not
        // shifted or cut.
        texture.back() = 7;
        Bytes payload = Payload(one.type, texture);
        ASSERT_EQ(payload.size(), one.head + texture.size());
        if (one.size != 0) {
            // The length is stored with its low byte first; the head is zero elsewhere, so two
            // bytes are enough.
            payload[one.size] = static_cast<std::uint8_t>(texture.size());
            payload[one.size + 1] = static_cast<std::uint8_t>(texture.size() >> 8);
        }
        const Bytes file = Container(1, 16, 8, 2)
                               .Add(one.type, 16, 8, payload)
                               .Add(M3ZType::M3Z_TYPE_A8, 1, 1, {9})
                               .ToBytes();
        const M3ZHeader header = Read(file);
        const auto made = header.trunks[0].LoadRawTextureData();
        EXPECT_EQ(made->Format(), one.format);
        EXPECT_EQ(made->Width(), 16);
        ASSERT_EQ(made->Bytes().size(), texture.size());
        EXPECT_EQ(made->Bytes().back(), std::byte{7});
        EXPECT_EQ(header.trunks[1].LoadRawTextureData()->Pixel(0, 0).A, 9);
        // The size asks for one more row of blocks than the file has.
        const auto tooFew = Read(Container(1, 16, 12, 1).Add(one.type, 16, 12, payload).ToBytes());
        // Reading the file itself succeeds. The lack of bytes only shows when the texture is made.
        EXPECT_EQ(ErrorOf([&] { tooFew.trunks[0].LoadRawTextureData(); }), "EOF of stream");
    }
}

TEST(M3ZTrunkTest, PassesByWhatStandsBeforeTheLargestPicture) {
    Bytes payload = Payload(M3ZType::M3Z_TYPE_ETC1, {});
    // Drops the length of the picture at offset 64, because the 16 bytes of names and values come
    // before it. The length then stands at 80 and the picture at 84.
    payload.resize(64);
    payload[60] = 16;  // length of the names and values that follow
    payload.insert(payload.end(), 16, 0xEE);
    payload.insert(payload.end(), {8, 0, 0, 0, 1, 2, 3, 4, 5, 6, 7, 8});
    payload.insert(payload.end(), {8, 0, 0, 0, 9, 9, 9, 9, 9, 9, 9, 9});  // a smaller picture, not read
    const auto header = Read(Container(1, 4, 4, 2)
                                 .Add(M3ZType::M3Z_TYPE_ETC1, 4, 4, payload)
                                 .Add(M3ZType::M3Z_TYPE_A8, 1, 1, {9})
                                 .ToBytes());
    // Only the first picture is kept, yet the second trunk is still found, so the rest of the
    // payload must be skipped as well.
    EXPECT_EQ(header.trunks[0].texData->RawData(), Bytes({1, 2, 3, 4, 5, 6, 7, 8}));
    EXPECT_EQ(header.trunks[1].texData->RawData(), Bytes({9}));
}

TEST(M3ZTrunkTest, TellsAPictureFileFromBarePixels) {
    const auto picture = Engine::Texture::Create(3, 2);
    picture->SetPixel(2, 1, {1, 2, 3, 255});
    const auto made = [](const Bytes& payload) {
        return Read(Container(1, 1, 1, 1).Add(M3ZType::M3Z_TYPE_PNG, 1, 1, payload).ToBytes())
            .trunks[0]
            .LoadRawTextureData();
    };
    // The trunk claims 1 by 1, but pixel (2, 1) exists, so the size comes from the picture file.
    // Four bytes that are no such file count as one pixel.
    EXPECT_EQ(made(picture->ToPng())->Pixel(2, 1), Engine::Colour(1, 2, 3, 255));
    EXPECT_EQ(made({1, 2, 3, 4})->Pixel(0, 0), Engine::Colour(1, 2, 3, 4));
}

TEST(M3ZTrunkTest, BelievesNoLengthInAHead) {
    Bytes payload = Payload(M3ZType::M3Z_TYPE_PVR1, {1, 2, 3, 4});
    // Takes the payload by reference, so each call sees the latest change. Reading the file is
    // enough to fail here, without making a texture.
    const auto read = [&] {
        Read(Container(1, 4, 4, 1).Add(M3ZType::M3Z_TYPE_PVR1, 4, 4, payload).ToBytes());
    };
    payload[20] = 4;
    read();
    // Four bytes follow the head of 52, so a length of 5 is already one too many.
    payload[20] = 5;
    EXPECT_EQ(ErrorOf(read), "EOF of stream");
    // Sets the highest byte, which makes the length 0xFF000005. It would be negative as a signed
    // number and must not pass as small.
    payload[23] = 0xFF;
    EXPECT_EQ(ErrorOf(read), "EOF of stream");
    // One byte short of the head itself.
    payload.resize(51);
    EXPECT_EQ(ErrorOf(read), "EOF of stream");
}

// The size is whatever the caller claims, so it can differ from the real length of the content.
Bytes Pack(const Bytes& content, std::uint32_t size) {
    IO::MemoryStream file;
    IO::LittleEdian::PutU32(file, 0x12345678);
    IO::LittleEdian::PutU32(file, size);
    IO::GZipStream packed(IO::Borrow(file), IO::CompressionMode::Compress, IO::CompressionFormat::ZLib);
    packed.Write(content);
    // Writes out the end of the compressed data, so it has to come before the bytes of the file
    // are taken.
    packed.Dispose();
    return file.ToArray();
}

TEST(G3ZStreamTest, UnpacksWhatIsThere) {
    const auto unpack = [](const Bytes& file) { return G3ZStream::AllocDecompressToStream(file)->ToArray(); };
    Bytes content(200'000);
    content.back() = 5;
    const auto size = static_cast<std::uint32_t>(content.size());
    EXPECT_EQ(G3ZStream::AllocDecompressToStream(Pack(content, size))->Position(), 0);
    EXPECT_EQ(unpack(Pack(content, size)), content);
    // A size smaller than the content gives just that many bytes from its start, without an error.
    EXPECT_EQ(unpack(Pack(content, 10)), Bytes(10));

    // A size beyond the content runs out of data, while 0xFFFFFFFF is refused as invalid. A file
    // cut in its compressed part is invalid too, but one shorter than the two numbers of 4 bytes
    // in front ends as EOF.
    EXPECT_THROW(unpack(Pack(content, size + 1)), EOFException);
    EXPECT_THROW(unpack(Pack(content, 500'000'000)), EOFException);
    EXPECT_THROW(unpack(Pack(content, 0xFFFFFFFF)), InvalidDataException);
    Bytes cut = Pack(content, size);
    cut.resize(cut.size() / 2);
    EXPECT_THROW(unpack(cut), InvalidDataException);
    cut.resize(6);
    EXPECT_THROW(unpack(cut), EOFException);
}

}  // namespace
}  // namespace Varnis::Engine3D::Src::M3Z
