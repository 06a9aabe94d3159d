#include <gtest/gtest.h>

#include "framework/core/util/Colors.h"

namespace Varnis::Colors {
namespace {

TEST(ColorsTest, PacksAndUnpacks) {
    EXPECT_EQ(EncodeRGBA(1.0f, 0.5f, 0.0f, 1.0f), 0xFF7F00FFu);
    EXPECT_EQ(EncodeARGB(1, 2, 3, 4), 0x04010203u);
    std::uint32_t packed = 0;
    EncodeRGBA(packed, 1, 2, 3, 4);
    EXPECT_EQ(packed, 0x01020304u);
    EXPECT_EQ(RGBA2ARGB(packed), 0x04010203u);
    EXPECT_EQ(ARGB2RGBA(0x04010203), packed);

    std::uint8_t r = 0, g = 0, b = 0, a = 0;
    const auto components = [&] { return std::tuple<int, int, int, int>(r, g, b, a); };
    DecodeRGBA(0x01020304, r, g, b, a);
    EXPECT_EQ(components(), std::tuple(1, 2, 3, 4));
    DecodeARGB(0x04010203, r, g, b, a);
    EXPECT_EQ(components(), std::tuple(1, 2, 3, 4));
    DecodeABGR(0x04030201, r, g, b, a);
    EXPECT_EQ(components(), std::tuple(1, 2, 3, 4));
    float red = 0, green = 0, blue = 0, alpha = 0;
    DecodeARGB(0xFF800000, red, green, blue, alpha);
    EXPECT_EQ(red, 128.0f / 255);
    EXPECT_EQ(alpha, 1.0f);
}

TEST(ColorsTest, NamesInBothOrders) {
    EXPECT_EQ(RGBA::AliceBlue, 0xF0F8FFFFu);
    EXPECT_EQ(ARGB::AliceBlue, 0xFFF0F8FFu);
    EXPECT_EQ(ARGB::Fuschia, ARGB::Magenta);
    EXPECT_EQ(RGBA2ARGB(RGBA::LightGoldenrodYello), ARGB::LightGoldenrodYello);
}

}  // namespace
}  // namespace Varnis::Colors
