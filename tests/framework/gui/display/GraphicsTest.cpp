#include <gtest/gtest.h>
#include <numbers>

#include "framework/gui/display/GraphicsUtils.h"
#include "tests/framework/gui/WritingGraphics.h"

namespace Varnis::GUI::Display {
namespace {

using Geometry::Vector2;

TEST(GraphicsTest, BringsBackWhatWasKept) {
    WritingGraphics g;
    EXPECT_EQ(1, g.CurrentPenSize());
    EXPECT_EQ(9, g.CurrentFontSize());
    EXPECT_EQ(FontStyle::STYLE_BOLD, g.CurrentFontStyle());
    EXPECT_EQ(Color::Green, g.CurrentColor());
    EXPECT_TRUE(g.CurrentClip().IsEmpty());

    g.PushColor(), g.PushClip(), g.PushPen(), g.PushFont(), g.PushBlend();
    g.SetColor(Color::COLOR_RED, 0.5f);
    g.AddAlpha(0.5f);
    EXPECT_EQ(0.25f, g.CurrentAlpha());
    g.SetClip(1, 2, 3, 4);
    g.SetPenSize(5);
    g.SetPenStyle(DashStyle::Dot);
    g.SetFontSize(20);
    g.SetFontStyle(FontStyle::STYLE_ITALIC);
    g.SetBlend(Blend::BLEND_MODE_GRAY);
    g.Take();
    g.PopColor(), g.PopClip(), g.PopPen(), g.PopFont(), g.PopBlend();
    EXPECT_EQ(
        "SetColor [008000FF] 1\nSetClip 0 0 0 0\nSetPen 1 2\nSetPen 1 0\nSetFont 9 2\nSetFont 9 1\nSetBlend "
        "0\n",
        g.Take());
    EXPECT_THROW(g.PopColor(), InvalidOperationException);
    EXPECT_EQ(Color::Green, g.CurrentColor());
}

TEST(GraphicsTest, DrawsWhatEditorsNeed) {
    using namespace GraphicsUtils;
    constexpr float quarter = std::numbers::pi_v<float> / 2;
    const struct {
        std::function<void(Graphics&)> draw;
        std::string calls;
    } cases[] = {
        {[](Graphics& g) { DrawResize9(g, 10, 20, 5, 8, 1); },
         "PushTransform\nTranslate 10 20\nSetClip -2 -2 9 12\nDrawRect 0 0 4 7\nFillRect -1 -1 2 2\nFillRect "
         "4 -1 2 "
         "2\nFillRect -1 7 2 2\nFillRect 4 7 2 2\nFillRect 1 -1 2 2\nFillRect 1 7 2 2\nFillRect -1 3 2 "
         "2\nFillRect 4 3 2 2\nSetClip 0 0 0 0\nPopTransform\n"},
        {[](Graphics& g) { DrawFan(g, quarter, 10, 0); }, "DrawLine 0 0 0 10\n"},
        {[](Graphics& g) { DrawFan(g, 0, 10, 2 * quarter); },
         "DrawArc -10 -10 20 20 -90 180\nDrawLine 0 0 0 -10\nDrawLine 0 0 0 10\n"},
        {[](Graphics& g) { FillFan(g, quarter, 10, 0); }, "FillArc -10 -10 20 20 90 0\n"},
        {[](Graphics& g) { DrawLineRect(g, 0, 0, 10, 0, 2); },
         "DrawLine 0 2 10 2\nDrawLine 0 -2 10 -2\nDrawLine 0 2 0 -2\nDrawLine 10 2 10 -2\n"},
        {[](Graphics& g) { FillLineRoundRect(g, 0, 0, 10, 0, 2); },
         "FillPolygon 0 2 0 -2 10 -2 10 2\nFillArc -2 -2 4 4 90 180\nFillArc 8 -2 4 4 270 180\n"},
        {[](Graphics& g) { FillCursor(g, 1, 1, 11, 1, 4, 2, 3); },
         "FillPolygon 1 1 1 3 7 3 7 3 11 1 7 -1 7 -1 1 -1 1 1\n"},
        {[](Graphics& g) { DrawGridLines(g, 5, 6, 10, 20, 1, 0); },
         "Translate 5 6\nDrawLine 0 0 0 0\nDrawLine 10 0 10 0\nDrawLine 0 0 10 0\nTranslate -5 -6\n"},
        // The two letters take 9 × 9 units, with their border 11 × 11.
        {[](Graphics& g) {
             DrawStringBounds(g, "Hi", Color::COLOR_RED, Color::COLOR_BLACK, TextBorderCount::Shadow,
                              TextAnchor::R_C, {0, 0, 111, 31});
         },
         "Translate 1 2\nSetColor [000000FF] 1\nDrawString 100 10 111 31 0\nTranslate -1 -2\nTranslate 1 "
         "1\nSetColor [FF0000FF] 1\nDrawString 100 10 111 31 0\nTranslate -1 -1\n"},
        {[](Graphics& g) {
             DrawStringBounds(g, "Hi", Color::COLOR_RED, Color::COLOR_BLACK, TextBorderCount::Shadow_C_C,
                              TextAnchor::C_B, 50, 50);
         },
         "Translate 1 1\nSetColor [FF0000FF] 1\nDrawString 44.5 39 0\nTranslate -1 -1\n"},
    };
    for (const auto& one : cases) {
        WritingGraphics g;
        one.draw(g);
        EXPECT_EQ(one.calls, g.Take());
    }
}

TEST(GraphicsTest, BordersOfTextsHaveTheirPasses) {
    using enum Data::TextBorderCount;
    for (const auto& [border, passes] : {std::pair(Null, 1), {Shadow_R_B, 2}, {Border_4, 5}, {Border, 9}}) {
        WritingGraphics g;
        GraphicsUtils::DrawStringBounds(g, "Hi", Color::Red, Color::Blue, border, 0, 0);
        const std::string calls = g.Take();
        int drawn = 0;
        for (std::size_t at = 0; (at = calls.find("DrawString", at)) != std::string::npos; ++at) ++drawn;
        EXPECT_EQ(passes, drawn);
    }
}

TEST(GraphicsTest, ColoursOfOthers) {
    using namespace GraphicsUtils;
    EXPECT_EQ(Color::COLOR_BLACK, InverseColor(Color::COLOR_WHITE));
    EXPECT_EQ(0xFFFFFFFF, ToDark(0x80808080, 2) | 0xFFu);
    EXPECT_EQ(0x204060FFu, ToAlpha(0x20406080, 4).RGBA);
    EXPECT_EQ(0x20406033u, SetAlpha(0x20406080, 0.2f).RGBA);
}

}  // namespace
}  // namespace Varnis::GUI::Display
