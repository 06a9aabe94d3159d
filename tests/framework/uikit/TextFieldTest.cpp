#include <ctime>

#include "framework/uikit/nodes/Image.h"
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

constexpr const char* Coin =
    R"(<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20" viewBox="0 0 40 20"><rect width="40" height="20"/></svg>)";
constexpr const char* Fields = R"(Size: 800 600
Children:
  shrink: text
    Size: 200 60
    Style: body
  wrap: text
    Size: 200 120
    Style: body
    Fit: wrap
    Align: left top
  lengthen: text
    Size: 200 10
    Style: body
    Fit: lengthen
  scroll: text
    Size: 200 60
    Style: body
    Fit: scroll
  cut: text
    Size: 200 60
    Style: body
    Fit: cut
  chat: text
    Size: 200 60
    Style: body
    Markup: none
)";

class TextFieldTest : public UiTest {
protected:
    void SetUp() override {
        Load({{"coin.svg", Coin}, {"fields.txt", Fields}});
        fields_ = Show("fields");
    }
    Ref<TextField> Field(std::string_view name) { return fields_->Child<TextField>(name); }
    // The areas of all letters, or of all pictures, that the texts draw.
    std::vector<Rectangle> Drawn(bool isPicture) {
        std::vector<Rectangle> areas;
        const Engine::Overlay& overlay = root->Picture();
        for (const auto& layer : overlay.Layers) {
            if ((layer.Picture->Format() != Engine::PixelFormat::Alpha8) != isPicture) continue;
            for (std::uint32_t i = 0; i < layer.Count; i += 6) {
                const Vector2 first = overlay.Points[overlay.Triangles[layer.Start + i]].Place;
                const Vector2 last = overlay.Points[overlay.Triangles[layer.Start + i + 2]].Place;
                areas.emplace_back(first.X, first.Y, last.X - first.X, last.Y - first.Y);
            }
        }
        return areas;
    }

private:
    Ref<Component> fields_;
};

TEST_F(TextFieldTest, LettersThatComeOneByOneStandWhereTheyStay) {
    const auto field = Field("wrap");
    field->SetText("one two three four <img src='ui://Test/coin'/>");
    const std::vector<Rectangle> all = Drawn(false);
    EXPECT_EQ(Drawn(true).size(), 1);
    // Spaces count as letters, so only 12 are drawn. The last ones stand in the second line.
    field->ShowLetters(15);
    const std::vector<Rectangle> some = Drawn(false);
    EXPECT_EQ(some, std::vector<Rectangle>(all.begin(), all.begin() + 12));
    EXPECT_TRUE(Drawn(true).empty());
    field->SetText("one");
    EXPECT_EQ(Drawn(false).size(), 3);
}

TEST_F(TextFieldTest, PicturesStandInTheLineAndAreNeverLargerThanTheField) {
    const auto field = Field("shrink");
    const struct {
        const char* Text;
        Vector2 Size;
    } cases[] = {
        {"a<img src='ui://Test/coin' width='50' height='50'/>b", {50, 50}},
        {"<img src='ui://Test/coin' width='50'/>", {50, 25}},
        {"<img src='ui://Test/coin' width='4000' height='4000'/>", {60, 60}},
        {"<img src='ui://Test/coin'/>", {0, 0}},
    };
    for (const auto& [text, size] : cases) {
        field->SetText(text);
        const auto drawn = Drawn(true);
        ASSERT_EQ(drawn.size(), 1u) << text;
        if (size.X > 0) {
            EXPECT_NEAR(drawn[0].Width, size.X, 0.1) << text;
            EXPECT_NEAR(drawn[0].Height, size.Y, 0.1) << text;
        } else {
            const float line = field->TextSize().Y;
            EXPECT_NEAR(drawn[0].Height, line, 0.1);
            EXPECT_NEAR(drawn[0].Width, 2 * line, 0.1);
        }
    }
    field->SetText("<img src='ui://Test/nobody'/>");
    EXPECT_TRUE(Drawn(true).empty());
    EXPECT_FALSE(Drawn(false).empty());
}

TEST_F(TextFieldTest, WhatOthersWriteStaysPlain) {
    Field("chat")->SetText("<img src='ui://Test/coin'/>");
    EXPECT_TRUE(Drawn(true).empty());
}

TEST_F(TextFieldTest, VariablesShowOnceTheyAreApplied) {
    const auto field = Field("shrink");
    field->SetText("X{count=5}");
    const float width = field->TextSize().X;
    field->SetVariable("count", "500");
    EXPECT_EQ(field->TextSize().X, width);
    field->ApplyVariables();
    EXPECT_GT(field->TextSize().X, width * 1.5f);
    EXPECT_EQ(field->Text(), "X{count=5}");
}

TEST_F(TextFieldTest, FitsAsItsSourceSays) {
    const std::string text = "one two three four five six seven eight";
    for (const char* const name : {"shrink", "wrap", "lengthen", "scroll"}) Field(name)->SetText(text);
    EXPECT_FALSE(Field("shrink")->Fits());
    EXPECT_TRUE(Field("wrap")->Fits());
    EXPECT_LE(Field("wrap")->TextSize().Y, 120);
    const auto lengthened = Field("lengthen");
    EXPECT_TRUE(lengthened->Fits());
    EXPECT_EQ(lengthened->Size(), Vector2(200, lengthened->TextSize().Y));
    EXPECT_GT(lengthened->Size().Y, 150);
    // A narrower field is higher.
    const float height = lengthened->Size().Y;
    lengthened->SetSize({120, 10});
    EXPECT_GT(lengthened->Size().Y, height);
}

TEST_F(TextFieldTest, WhatIsCutKeepsItsSize) {
    const auto field = Field("cut");
    field->SetText("Pip: hi");
    const float line = field->TextSize().Y;
    for (const std::string& text :
         {std::string("Pip: one two three four five six"), "Pip: " + std::string(90, 'a')}) {
        field->SetText(text);
        EXPECT_EQ(field->TextSize().Y, line);
        const auto letters = Drawn(false);
        EXPECT_GT(letters.size(), 7U) << "a long word is not left out";
        EXPECT_LE(letters.back().X + letters.back().Width, 200);
    }
    field->SetText("hi");
    const std::size_t letters = Drawn(false).size();
    field->SetText("hi\nyou");
    EXPECT_EQ(Drawn(false).size(), letters + 1) << "dots stand for the second line";
    field->SetSize({200, 2 * line});
    EXPECT_EQ(field->TextSize().Y, 2 * line);
}

TEST_F(TextFieldTest, LongLinesRunThroughTheirField) {
    const auto field = Field("scroll");
    field->SetText("one two three four five six seven eight");
    const auto left = [&] { return Drawn(false).front().X; };
    const float start = left();
    const float way = field->TextSize().X - 200;
    EXPECT_NEAR(start, 0, 4);
    player.Wait(1.5 + way / 80 + 0.5);
    EXPECT_NEAR(left(), start - way, 1);
    player.Wait(1.5);
    EXPECT_NEAR(left(), start, 1);
    // A line that fits does not move.
    field->SetText("one");
    EXPECT_EQ(left(), start);
    player.Wait(3);
    EXPECT_EQ(left(), start);
}

TEST_F(TextFieldTest, ColoursRunFromCornerToCorner) {
    const auto field = Field("shrink");
    field->SetText("HHHH");
    const Colour red = Colour::Of(0xFF0000), blue = Colour::Of(0x0000FF);
    field->SetColours({red, blue, red, blue});
    const auto& points = root->Picture().Points;
    ASSERT_EQ(points.size(), 16u);
    EXPECT_GT(points.front().Colour.R, 240);
    EXPECT_GT(points[13].Colour.B, 240);
    EXPECT_NEAR(points[5].Colour.R, 128, 12);
}

TEST_F(TextFieldTest, FontsHaveNames) {
    const auto field = Field("shrink");
    root->FontList().Add("other", std::make_shared<Fonts::Font>(Fonts::ReadFont(Fonts::SmallFontBytes())));
    field->SetText("one");
    EXPECT_EQ(root->Picture().Layers.size(), 1u);
    const auto second = Field("chat");
    second->SetStyle(std::make_shared<TextStyle>(TextStyle{.Name = "o", .Font = "other"}));
    second->SetText("two");
    const auto& layers = root->Picture().Layers;
    ASSERT_EQ(layers.size(), 2u);
    EXPECT_NE(layers[0].Picture, layers[1].Picture);
}

// The time must not grow with the square of the length. It would if each line searched all pieces, or each
// tag all text behind it.
TEST_F(TextFieldTest, MarkupTakesTimeThatGrowsWithItsLengthOnly) {
    const auto field = Field("lengthen");
    const auto time = [&](int count) {
        std::string text;
        for (int i = 0; i < count; ++i) text += "[color=#ff0000]a[/color]\n<img src='[color=";
        double best = 1e9;
        for (int attempt = 0; attempt < 3; ++attempt) {
            field->SetText("");
            const std::clock_t begin = std::clock();
            field->SetText(text);
            best = std::min(best, static_cast<double>(std::clock() - begin));
        }
        return best;
    };
    const double little = time(1000);
    EXPECT_LT(time(16000), little * 16 * 4);
}

}  // namespace
}  // namespace Kui
