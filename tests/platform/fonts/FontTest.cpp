#include <gtest/gtest.h>
#include <stdexcept>

#include "platform/fonts/Font.h"
#include "tests/platform/fonts/SmallFont.h"

namespace Fonts {
namespace {

class FontTest : public testing::Test {
protected:
    std::vector<Letter> Measure(std::string_view text, float size = 1) { return Measured(font_, text, size); }
    float Width(std::string_view text) { return WidthOf(Measure(text)); }
    GlyphPicture Draw(std::string_view character, float size, float edge) {
        GlyphPicture picture;
        font_.Draw(Measure(character).front().Glyph, size, edge, 0, picture);
        return picture;
    }

    Font font_{ReadFont(SmallFontBytes())};
};

TEST_F(FontTest, CountsUtf16UnitsOfWhateverStandsInAText) {
    std::string units;
    for (const Letter& letter : Measure("a一😀\xFF\xE4\xB8-\xED\xA0\x80\xC0\x80"))
        units += static_cast<char>('0' + letter.Units);
    EXPECT_EQ("1121111111", units);
}

TEST_F(FontTest, PairsMoveTogether) {
    EXPECT_LT(Width("AV"), Width("A") + Width("V") - 0.02f);
    EXPECT_FLOAT_EQ(Width("一丁"), 2);
}

// In Chinese text, quotation marks and dashes come from the Chinese font, where they are as wide as a
// character.
TEST_F(FontTest, SharedMarksFollowTheLanguageOfTheText) {
    EXPECT_FLOAT_EQ(Width("“一”…"), 4);
    EXPECT_LT(Width("“a”…"), 2.2f);
    const std::vector<Letter> apostrophe = Measure("it’s一");
    EXPECT_EQ(apostrophe[1].Glyph.Face, apostrophe[2].Glyph.Face);

    const std::vector<Letter> dashes = Measure("一——一");
    EXPECT_TRUE(dashes[1].Glyph.Shows());
    EXPECT_FALSE(dashes[2].Glyph.Shows());
    EXPECT_FLOAT_EQ(dashes[1].Advance, dashes[2].Advance);
}

TEST_F(FontTest, UnknownCharactersShowABoxAndOrdersNothing) {
    EXPECT_GT(Draw("😀", 40, 0).Width, 10);
    for (const Letter& letter : Measure("\u202E\u200B\uFEFF\n\r \u20E3🏽"))
        EXPECT_FALSE(letter.Glyph.Shows());
    EXPECT_EQ(0, Width("\u202E\u200B\uFEFF\n\r"));
}

TEST_F(FontTest, EdgesSurroundTheGlyph) {
    for (const char* character : {"o", "一", "世"}) {
        const GlyphPicture inner = Draw(character, 60, 0);
        const GlyphPicture outer = Draw(character, 60, 5);
        EXPECT_NEAR(inner.Width + 10, outer.Width, 1);
        EXPECT_NEAR(inner.X - 5, outer.X, 1);
        EXPECT_NEAR(inner.Y - 5, outer.Y, 1);
        for (int y = 0; y < inner.Height; ++y) {
            for (int x = 0; x < inner.Width; ++x) {
                if (inner.Coverage[static_cast<std::size_t>(y * inner.Width + x)] == 0) continue;
                const int row = y + inner.Y - outer.Y;
                const int column = x + inner.X - outer.X;
                ASSERT_EQ(255, outer.Coverage[static_cast<std::size_t>(row * outer.Width + column)])
                    << character;
            }
        }
    }
}

// An outline that almost fills a hole must fill it completely. The rest would look like dirt.
TEST_F(FontTest, EdgesCloseNarrowHoles) {
    const auto centre = [](const GlyphPicture& picture) {
        return picture
            .Coverage[static_cast<std::size_t>(picture.Height / 2 * picture.Width + picture.Width / 2)];
    };
    EXPECT_EQ(0, centre(Draw("o", 128, 0)));
    EXPECT_EQ(0, centre(Draw("o", 128, 6)));
    EXPECT_EQ(255, centre(Draw("o", 128, 14)));
}

TEST(BrokenFontTest, IsAnError) {
    const std::vector<std::uint8_t> bytes = SmallFontBytes();
    for (std::size_t size = 0; size < bytes.size(); size += 997)
        EXPECT_THROW(ReadFont({bytes.data(), size}), std::invalid_argument) << size;

    const FontFile whole = ReadFont(bytes);
    FontFile none = whole;
    none.Faces.clear();
    FontFile cut = whole;
    cut.Faces[1].Bytes.resize(300);
    FontFile swollen = whole;
    swollen.Faces[0].Growth = 1e9f;
    for (const FontFile& broken : {none, cut, swollen}) EXPECT_THROW(Font{broken}, std::invalid_argument);
}

}  // namespace
}  // namespace Fonts
