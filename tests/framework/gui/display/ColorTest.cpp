#include <gtest/gtest.h>

#include "framework/gui/display/Color.h"

namespace Varnis::GUI::Display {
namespace {

TEST(ColorTest, IsOneNumberWhateverItIsMadeOf) {
    const Color red(255, 0, 0, 255);
    EXPECT_EQ(red, Color::COLOR_RED);
    EXPECT_EQ(red, Color(1.0f, 0.0f, 0.0f, 1.0f));
    EXPECT_EQ(Color(0.5f, 0.0f, 0.0f, 0.0f), 127u << 24);
    EXPECT_EQ(red.ToString(), "[FF0000FF]");
    EXPECT_EQ(red.ToHexRGB(true), "0xFF0000");
    EXPECT_EQ(red.ToHexARGB(false), "FFFF0000");
    EXPECT_EQ(Color(1u).ToHexRGBA(false), "00000001");
}

TEST(ColorTest, ChangesTheOrderOfItsParts) {
    EXPECT_EQ(Color::ToARGB(0x11223344), 0x44112233u);
    EXPECT_EQ(Color::ToRGBA(0x44112233), 0x11223344u);
    EXPECT_EQ(Color::toRGBA(0x112233u, 0x1FF), 0x112233FFu);
    EXPECT_EQ(Color::toARGB(1, 2, 3, 4), 0x04010203u);
    EXPECT_EQ(Color::fromARGB(0x80FF0000), (std::array<std::uint8_t, 4>{255, 0, 0, 128}));
    float r = 0, g = 0, b = 0, a = 0;
    Color::toARGBF(0x80FF0000, r, g, b, a);
    EXPECT_EQ(r, 1);
    EXPECT_EQ(a, 128.0f / 255);
}

TEST(ColorTest, HasTwoKindsOfNames) {
    EXPECT_EQ(Color::Green, 0x008000FFu);
    EXPECT_EQ(Color::COLOR_GREEN, 0x00FF00FFu);
    EXPECT_EQ(Color::Seashell, 0xFFF5EEFFu);
    EXPECT_EQ(Color::LightGray, 0xD3D3D3FFu);
}

}  // namespace
}  // namespace Varnis::GUI::Display
