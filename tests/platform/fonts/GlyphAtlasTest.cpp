#include <algorithm>
#include <gtest/gtest.h>
#include <random>

#include "platform/fonts/GlyphAtlas.h"
#include "tests/platform/fonts/SmallFont.h"

namespace Fonts {
namespace {

class GlyphAtlasTest : public testing::Test {
protected:
    // Copies the changed areas, as a texture does.
    void Upload() {
        atlas_.TakeChanges(changes_);
        texture_.resize(atlas_.Pixels().size());
        for (const auto& area : changes_)
            for (int y = area.Top(); y < area.Bottom(); ++y)
                std::copy_n(atlas_.Pixels().begin() + y * atlas_.Width() + area.X, area.Width,
                            texture_.begin() + y * atlas_.Width() + area.X);
    }

    void ExpectPicture(const PlacedGlyph& placed, Glyph glyph, float size, float edge) {
        GlyphPicture picture;
        font_.Draw(glyph, size, edge, 0, picture);
        ASSERT_EQ(picture.Width, placed.Area.Width);
        ASSERT_EQ(picture.Height, placed.Area.Height);
        for (int y = 0; y < picture.Height; ++y)
            ASSERT_TRUE(std::equal(picture.Coverage.begin() + y * picture.Width,
                                   picture.Coverage.begin() + (y + 1) * picture.Width,
                                   texture_.begin() + (placed.Area.Y + y) * atlas_.Width() + placed.Area.X));
    }

    Font font_{ReadFont(SmallFontBytes())};
    GlyphAtlas atlas_{font_, 256, 256};
    std::vector<Varnis::Geometry::Rectangle> changes_;
    std::vector<std::uint8_t> texture_;
};

TEST_F(GlyphAtlasTest, LettersStandOnQuartersOfPixels) {
    const Glyph glyph = Measured(font_, "H").front().Glyph;
    const PlacedGlyph first = atlas_.Place(glyph, 28, 0, 10, 50);
    const PlacedGlyph same = atlas_.Place(glyph, 28, 0, -4.1f, 50.4f);
    EXPECT_EQ(first.Area, same.Area);
    EXPECT_EQ(first.X - 14, same.X);
    EXPECT_EQ(first.Y, same.Y);
    EXPECT_NE(first.Area, atlas_.Place(glyph, 28, 0, 10.5f, 50).Area);
    EXPECT_EQ(atlas_.Place(glyph, 72, 0, 10, 50).Area, atlas_.Place(glyph, 72, 0, 10.4f, 50).Area);
    EXPECT_EQ(0, atlas_.Place(glyph, 28, 0, 1e30f, 0).Area.Width);
}

// Shows many screens with different letters, one after another. The atlas has room for about two of them.
TEST_F(GlyphAtlasTest, RoomOfLettersThatAreGoneIsUsedAgain) {
    const std::vector<Letter> letters =
        Measured(font_, "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnop一丁七万丈三上下");
    std::mt19937 random(1);
    for (int screen = 0; screen < 40; ++screen) {
        struct Shown {
            Fonts::Glyph Glyph;
            float Size;
            float Edge;
            PlacedGlyph Placed;
        };
        std::vector<Shown> shown;
        for (int count = 0; count < 12; ++count)
            shown.push_back({letters[random() % letters.size()].Glyph,
                             static_cast<float>(20 + random() % 30),
                             static_cast<float>(random() % 4),
                             {}});
        std::uint32_t round = atlas_.Round() - 1;
        for (int frame = 0; frame < 4; ++frame) {
            atlas_.BeginFrame();
            if (std::exchange(round, atlas_.Round()) != atlas_.Round())
                for (Shown& letter : shown)
                    letter.Placed = atlas_.Place(letter.Glyph, letter.Size, letter.Edge, 0, 0);
            Upload();
            for (const Shown& letter : shown)
                if (letter.Placed.Area.Width > 0 || frame == 3)
                    ExpectPicture(letter.Placed, letter.Glyph, letter.Size, letter.Edge);
        }
    }
    EXPECT_GT(atlas_.Round(), 4u);
}

}  // namespace
}  // namespace Fonts
