/*
 * Checks how textures are made, read from picture files, packed into bundles, copied and lent as
 * targets. Small pictures with known pixels go through one operation at a time, and the result is
 * compared by pixels or bytes. Row 0 is the lowest row. Refusals come in two kinds:
 * std::invalid_argument for input that cannot become a texture, and std::logic_error for touching
 * the pixels of a texture that has them only in packed form.
 */
#include <gtest/gtest.h>

#include "platform/engine/Application.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/bundles/BundleWriter.h"

namespace Engine {
namespace {

// A picture with an opaque pixel, a half-transparent one, and empty ones.
std::shared_ptr<Texture> MakePicture() {
    // The two pixels that are set lie in opposite corners and differ in colour, so a picture that
    // comes back mirrored or turned is noticed.
    const auto picture = Texture::Create(3, 2);
    picture->SetPixel(0, 0, {10, 20, 30, 255});
    picture->SetPixel(2, 1, {200, 100, 50, 128});
    return picture;
}

TEST(TextureTest, PngKeepsEveryPixelInItsPlace) {
    const auto picture = MakePicture();
    const auto read = Texture::Read(picture->ToPng());
    ASSERT_EQ(read->Width(), 3);
    for (int y = 0; y < 2; ++y)
        for (int x = 0; x < 3; ++x) EXPECT_EQ(read->Pixel(x, y), picture->Pixel(x, y)) << x << ", " << y;
}

TEST(TextureTest, ReadsPhotographsFromTheBottomUp) {
    // The file of a picture with two blocks: the upper one is black, the lower one white.
    constexpr std::uint8_t file[] = {
        0xff, 0xd8, 0xff, 0xe0, 0x00, 0x10, 0x4a, 0x46, 0x49, 0x46, 0x00, 0x01, 0x01, 0x00, 0x00, 0x01, 0x00,
        0x01, 0x00, 0x00, 0xff, 0xdb, 0x00, 0x43, 0x00, 0x10, 0x0b, 0x0c, 0x0e, 0x0c, 0x0a, 0x10, 0x0e, 0x0d,
        0x0e, 0x12, 0x11, 0x10, 0x13, 0x18, 0x28, 0x1a, 0x18, 0x16, 0x16, 0x18, 0x31, 0x23, 0x25, 0x1d, 0x28,
        0x3a, 0x33, 0x3d, 0x3c, 0x39, 0x33, 0x38, 0x37, 0x40, 0x48, 0x5c, 0x4e, 0x40, 0x44, 0x57, 0x45, 0x37,
        0x38, 0x50, 0x6d, 0x51, 0x57, 0x5f, 0x62, 0x67, 0x68, 0x67, 0x3e, 0x4d, 0x71, 0x79, 0x70, 0x64, 0x78,
        0x5c, 0x65, 0x67, 0x63, 0xff, 0xc0, 0x00, 0x0b, 0x08, 0x00, 0x10, 0x00, 0x08, 0x01, 0x01, 0x11, 0x00,
        0xff, 0xc4, 0x00, 0x15, 0x00, 0x01, 0x01, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00,
        0x00, 0x00, 0x00, 0x00, 0x07, 0x08, 0xff, 0xc4, 0x00, 0x14, 0x10, 0x01, 0x00, 0x00, 0x00, 0x00, 0x00,
        0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0xff, 0xda, 0x00, 0x08, 0x01, 0x01,
        0x00, 0x00, 0x3f, 0x00, 0x3f, 0x50, 0x0f, 0xff, 0xd9};
    const auto read = Texture::Read(file);
    ASSERT_EQ(read->Height(), 16);
    // Row 15 is the top and row 0 the bottom. The bounds leave some room because JPEG does not
    // keep exact values.
    EXPECT_LT(read->Pixel(0, 15).G, 20);
    EXPECT_GT(read->Pixel(0, 0).G, 235);
    // JPEG has no alpha, so the pixels have to come out opaque.
    EXPECT_EQ(read->Pixel(0, 0).A, 255);
}

TEST(TextureTest, RefusesBrokenAndHugePictures) {
    std::vector<std::uint8_t> file = MakePicture()->ToPng();
    const std::vector<std::uint8_t> half(file.begin(),
                                         file.begin() + static_cast<std::ptrdiff_t>(file.size() / 2));
    EXPECT_THROW(Texture::Read(half), std::invalid_argument);
    // A PNG keeps its width in bytes 16 to 19, highest byte first. The width of 3 thus becomes
    // 0x4003, which is 16,387.
    file[18] = 0x40;  // a width of more than 16,000
    EXPECT_THROW(Texture::Read(file), std::invalid_argument);
    EXPECT_THROW(Texture::Read({}), std::invalid_argument);
    EXPECT_THROW(Texture::Create(Texture::LargestSide + 1, 1), std::invalid_argument);
    EXPECT_THROW(Texture::Create(1, 0), std::invalid_argument);
}

TEST(TextureTest, TakesRawBytesOfEachFormat) {
    // Block formats round up to whole blocks: 9 × 5 pixels need 3 × 2 blocks of 4 × 4, which makes
    // 6 × 8 = 48 or 6 × 16 = 96 bytes. Pvrtc2 has blocks of 8 × 4, so 2 × 2 of them take 32.
    const struct {
        PixelFormat format;
        std::size_t bytes;  // for 9 × 5 pixels
    } cases[] = {{PixelFormat::Rgba8, 180}, {PixelFormat::Alpha8, 45},  {PixelFormat::Etc1, 48},
                 {PixelFormat::Etc2, 96},   {PixelFormat::Astc4x4, 96}, {PixelFormat::Pvrtc2, 32},
                 {PixelFormat::Bc1, 48},    {PixelFormat::Bc3, 96}};
    for (const auto& [format, bytes] : cases) {
        // Surplus bytes are cut off, so Bytes() has the exact size, but a single missing byte is
        // refused.
        EXPECT_EQ(Texture::Create(9, 5, format, std::vector<std::byte>(bytes + 3))->Bytes().size(), bytes);
        EXPECT_THROW(Texture::Create(9, 5, format, std::vector<std::byte>(bytes - 1)), std::invalid_argument);
    }
}

// Textures from bundles stay compressed, so their pixels cannot be read.
TEST(TextureTest, ComesOutOfABundleWithoutPixelsToRead) {
    Application application;
    const auto picture = MakePicture();
    picture->SetName("picture");
    BundleWriter writer("test.ab", application.Bundles().Kinds());
    writer.Add(picture);
    EXPECT_TRUE(picture->IsReadable());
    const auto bundle = application.Bundles().Load(ByteSource(writer.Finish()));
    const auto packed = bundle->Find<Texture>("picture");
    EXPECT_FALSE(packed->IsReadable());
    EXPECT_THROW(packed->Pixel(0, 0), std::logic_error);
    EXPECT_THROW(packed->SetPixel(0, 0, {}), std::logic_error);
    EXPECT_TRUE(std::ranges::equal(packed->Packed()->Unpack(picture->Bytes().size()), picture->Bytes()));
}

TEST(TextureTest, BrokenPackedPixelsTakeNoMemory) {
    std::vector<std::byte> stream = PackedPixels::Pack(std::vector<std::byte>(10000));
    EXPECT_TRUE(PackedPixels(stream).CanHold(10000));
    // This asks for about 268 million bytes. As CanHold says no, a caller can refuse such a size
    // before it takes memory for it.
    EXPECT_FALSE(PackedPixels(stream).CanHold(std::size_t{1} << 28));
    EXPECT_THROW(PackedPixels(stream).Unpack(10001), std::invalid_argument);
    stream.resize(stream.size() / 2);
    EXPECT_THROW(PackedPixels(stream).Unpack(10000), std::invalid_argument);
}

TEST(TextureTest, CopiesOnlyWhatLiesWithinBoth) {
    const auto source = MakePicture();
    const auto to = Texture::Create(4, 4);
    // The row below the target is skipped in the source too, so copying begins at source row 1. Of
    // the nine columns only column 3 lies within the target, and it gets source column 1.
    to->SetPixels(3, -1, *source, 1, 0, 9, 9);
    EXPECT_EQ(to->Pixel(3, 0), source->Pixel(1, 1));
    // Two of the three columns fall off on the left. Only source pixel (2, 1) is left, which lands
    // at (0, 2), and its neighbour stays empty.
    to->SetPixels(-2, 2, *source, 0, 1, 3, 1);
    EXPECT_EQ(to->Pixel(0, 2), source->Pixel(2, 1));
    EXPECT_EQ(to->Pixel(1, 2), (Colour{0, 0, 0, 0}));
    // Taking the changes also clears them, so the next call reports only what the copy below does.
    // That copy begins outside the source and changes nothing.
    to->TakeChanges();
    to->SetPixels(0, 0, *source, 5, 5, 3, 3);
    EXPECT_EQ(to->TakeChanges().End, 0);
}

TEST(TextureTest, CopiesWithinItself) {
    for (const auto& [x, y] : {std::pair(1, 0), {0, 1}, {1, 1}, {-1, 0}, {0, -1}, {-1, 1}}) {
        const auto picture = Texture::Create(6, 6);
        for (int i = 0; i < 36; ++i)
            picture->SetPixel(i % 6, i / 6, {static_cast<std::uint8_t>(i), 0, 0, 255});
        // The two areas overlap. Each pixel holds its old index: for a shift of (1, 0), pixel (2,
        // 1) must become 7, the value of (1, 1). Copying in the wrong order would read pixels that
        // are already overwritten and smear that 7 along the row.
        picture->SetPixels(1 + x, 1 + y, *picture, 1, 1, 4, 4);
        for (int i = 0; i < 16; ++i) {
            const int column = 1 + i % 4, row = 1 + i / 4;
            EXPECT_EQ(picture->Pixel(column + x, row + y).R, row * 6 + column) << x << " " << y;
        }
    }
}

TEST(TextureTest, TargetsAreLentAgainOnceTheyAreFree) {
    auto first = Texture::TakeTarget(64, 32);
    const Texture* const address = first.get();
    const auto second = Texture::TakeTarget(64, 32);
    EXPECT_NE(second.get(), address);
    // The first user ends the discarded state, but the next one gets the target discarded again,
    // because the old contents mean nothing to it.
    first->EndDiscard();
    first.reset();
    const auto third = Texture::TakeTarget(64, 32);
    EXPECT_EQ(third.get(), address);
    EXPECT_TRUE(third->IsDiscarded());
}

}  // namespace
}  // namespace Engine
