#include <gtest/gtest.h>

#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/gui/m3z/Container.h"

namespace Varnis::GUI::M3Z {
namespace {

using Bytes = Container::Bytes;

M3ZHeaderMeta<> Read(const Bytes& file) {
    IO::MemoryStream stream{std::span(file)};
    const M3ZHeaderMeta<> header(stream);
    EXPECT_EQ(stream.Position(), stream.Length());
    return header;
}

TEST(M3ZHeaderMetaTest, KnowsTwoLayouts) {
    const auto basic = Read(Container(1, 100, 50, 3)
                                .Add(M3ZType::M3Z_TYPE_ETC1, 128, 64, Bytes(10))
                                .Add(M3ZType(77), 8, 8, {})
                                .Add(M3ZType::M3Z_TYPE_A8, 8, 8, Bytes(7))
                                .ToBytes());
    EXPECT_EQ(basic.srcWidth, 100);
    EXPECT_EQ(basic.srcHeight, 50);
    EXPECT_TRUE(basic.srcHasAlpha);
    ASSERT_EQ(basic.trunks.size(), 3u);
    EXPECT_EQ(basic.trunks[0].type, M3ZType(826496069));
    EXPECT_EQ(basic.trunks[0].flags, 5u);
    EXPECT_EQ(basic.trunks[0].realPixelW, 128);
    EXPECT_EQ(basic.trunks[1].type, M3ZType(77));
    EXPECT_EQ(basic.trunks[2].texDataSize, 7);

    const auto extended =
        Read(Container(256, 1, 1, 1, "text").Add(M3ZType::M3Z_TYPE_DXT5, 8, 4, Bytes(3)).ToBytes());
    EXPECT_EQ(extended.extUTFData, "text");
    ASSERT_EQ(extended.trunks.size(), 1u);
    EXPECT_EQ(extended.trunks[0].flags, 0u);
    EXPECT_EQ(extended.trunks[0].realPixelH, 3);
    EXPECT_EQ(extended.trunks[0].extUTFData, "trunk");

    EXPECT_TRUE(Read(Container(256, 1, 1, 0).ToBytes()).extUTFData.IsNull());
}

TEST(M3ZHeaderMetaTest, BelievesNoLengthThatIsNotThere) {
    const Bytes whole = Container(256, 1, 1, 1).Add(M3ZType::M3Z_TYPE_PNG, 8, 8, Bytes(9)).ToBytes();
    for (std::size_t length = 0; length < whole.size(); ++length)
        EXPECT_EQ(ErrorOf([&] { Read(Bytes(whole.begin(), whole.begin() + length)); }), "EOF of stream");
    EXPECT_EQ(ErrorOf([] { Read(Container(1, 1, 1, 2'000'000'000).ToBytes()); }), "EOF of stream");
    EXPECT_EQ(ErrorOf([] { Read(Container(1, 1, 1, -1).ToBytes()); }), "EOF of stream");
    Bytes other = whole;
    other[0] = 'q';
    EXPECT_EQ(ErrorOf([&] { Read(other); }), "Invalid M3Z data");
}

}  // namespace
}  // namespace Varnis::GUI::M3Z
