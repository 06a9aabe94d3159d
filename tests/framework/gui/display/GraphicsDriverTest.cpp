#include <gtest/gtest.h>

#include "tests/framework/gui/PlainDriver.h"

namespace Varnis::GUI::Display {
namespace {

class PlainText : public TextLayer {
public:
    explicit PlainText(const Varnis::Text& text) : TextLayer(text, 0, FontStyle::STYLE_BOLD, "PlainText") {}
    Ref<Image> GetBuffer() override { return nullptr; }
    bool TakeDirt() { return std::exchange(isDirty, false); }
};

TEST(GraphicsDriverTest, EndsLinesBetweenWords) {
    const std::string longWord(30, 'a');
    const struct {
        std::string text;
        int split;
        int at;
        bool moves;
    } cases[] = {
        {"hello world", 8, 6, true},       {"hello world", 5, 5, false},  // the line ends at the blank
        {"hello  !?!", 8, 8, false},                                      // no word follows
        {longWord, 20, 0, false},                                         // too long to move to the next line
        {longWord, 12, 0, true},           {"a " + longWord, 10, 0, true},  // only one letter would stay
        {"ab\t" + longWord, 19, 3, false}, {"ab\t" + longWord, 18, 3, true},
        {"😀😀 你好吗", 6, 5, true},  // each of these takes two units
    };
    const PlainDriver driver;
    for (const auto& one : cases) {
        int at = -1;
        EXPECT_EQ(driver.TestTextSpellBreak(one.text, one.split, at), one.moves) << one.text << one.split;
        EXPECT_EQ(at, one.at) << one.text << one.split;
    }
    int at = 0;
    EXPECT_THROW(driver.TestTextSpellBreak("ab", 3, at), ArgumentException);
    EXPECT_THROW(driver.TestTextSpellBreak("ab", 0, at), ArgumentException);
}

TEST(GraphicsDriverTest, KeepsPairsOfUnitsTogether) {
    const PlainDriver driver;
    const std::string half = "\xED\xA0\xBD";
    const auto lengthAt = [&](const std::string& text, int i) {
        int length = 0;
        EXPECT_EQ(driver.IsEmoji(text, i, length), length == 2);
        return length;
    };
    EXPECT_EQ(lengthAt("a😀b", 0), 1);
    EXPECT_EQ(lengthAt("a😀b", 1), 2);
    EXPECT_EQ(lengthAt("a😀b", 2), 1);
    EXPECT_EQ(lengthAt("a" + half, 1), 1);
    EXPECT_EQ(lengthAt(half + "a", 0), 2);
}

TEST(GraphicsDriverTest, TheLastOneCounts) {
    EXPECT_EQ(GraphicsDriver::Instance(), nullptr);
    PlainDriver first;
    {
        const PlainDriver second;
        EXPECT_EQ(GraphicsDriver::Instance(), &second);
    }
    EXPECT_EQ(GraphicsDriver::Instance(), nullptr);
    const auto image = first.CreateRGBImage(4, 2);
    EXPECT_EQ(first.pixels, std::vector<std::uint32_t>(8));
    EXPECT_EQ(Image::AliveCount(), 1);
    EXPECT_NE(Image::Alloc().ToString().find(" 1 / 1 = PlainImage\n"), std::string::npos);
    image->Dispose();
    image->Dispose();
    EXPECT_EQ(Image::AliveCount(), 0);
    EXPECT_EQ(Image::RefCount(), 1);
}

TEST(TextLayerTest, IsDrawnAnewOnlyAfterAChange) {
    PlainText layer("a");
    EXPECT_TRUE(layer.TakeDirt());
    EXPECT_EQ(layer.FontSize(), 1);
    layer.SetFontSize(0.5f);
    layer.SetText("a");
    layer.SetFontColor(0xFFFFFFFF);
    EXPECT_FALSE(layer.TakeDirt());
    layer.SetFontColor(0x336699, 1.0f);
    EXPECT_TRUE(layer.TakeDirt());
    EXPECT_EQ(layer.FontColor(), 0x336699FFu);
    layer.SetBorderColor(0x336699, 0);
    EXPECT_EQ(layer.BorderColor(), 0x33669900u);
    layer.SetBorderColor(0x336699, 7);
    EXPECT_EQ(layer.BorderColor(), 0x336699FFu);
}

}  // namespace
}  // namespace Varnis::GUI::Display
