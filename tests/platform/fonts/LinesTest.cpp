#include <gtest/gtest.h>
#include <string>

#include "platform/fonts/Lines.h"
#include "tests/platform/fonts/SmallFont.h"

namespace Fonts {
namespace {

// Returns the lines of a text with "|" between them. ASCII characters are 1 wide, all others 2.
std::string Broken(const std::string& text, float width) {
    std::vector<Letter> letters;
    std::vector<std::string> characters;
    for (std::size_t byte = 0; byte < text.size();) {
        const auto lead = static_cast<unsigned char>(text[byte]);
        const std::size_t size = lead < 0x80 ? 1 : lead < 0xE0 ? 2 : 3;
        char32_t code = lead < 0x80 ? lead : lead & (0x7Fu >> size);
        for (std::size_t next = 1; next < size; ++next) code = code << 6 | (text[byte + next] & 0x3F);
        letters.push_back({code, {}, size == 1 ? 1.0f : 2.0f, 1});
        characters.push_back(text.substr(byte, size));
        byte += size;
    }
    std::vector<Line> lines;
    BreakLines(letters, width, lines);
    std::string result;
    for (const Line& line : lines) {
        if (line.Begin > 0) result += '|';
        for (std::size_t index = line.Begin; index < line.End; ++index) result += characters[index];
    }
    return result;
}

TEST(LinesTest, EndWhereReadersExpectIt) {
    const struct {
        const char* text;
        float width;
        const char* lines;
    } cases[] = {
        {"", 9, ""},
        {"一二三四五", 4, "一二|三四|五"},
        // No line begins with a closing mark, or ends with an opening one.
        {"一二，三四", 4, "一|二，|三四"},
        {"一二（三）四", 6, "一二|（三）|四"},
        {"他说：“好！”", 8, "他说：|“好！”"},
        {"一二……三", 6, "一|二……|三"},
        {"！！！！！", 4, "！！|！！|！"},
        // Words stay whole, together with their punctuation.
        {"a big (red) ball!", 6, "a big |(red) |ball!"},
        {"to 12,480 coins", 8, "to |12,480 |coins"},
        {"去AVA家it's", 5, "去AVA|家|it's"},
        {"a well-known -5", 7, "a well-|known |-5"},
        {"x\u00A0y z", 4, "x\u00A0y |z"},
        // A word that is too wide is cut. The next word continues after it.
        {"a abcdefgh ij", 3, "a |abc|def|gh |ij"},
        {"一", 1, "一"},
        // Spaces at the end of a line need no room.
        {"ab    cd", 2, "ab    |cd"},
        {"a\n\nb\r\n", 9, "a\n|\n|b\r\n|"},
        {"一\uFFFC二", 4, "一\uFFFC|二"},
        {"abe\u0301", 3, "abe\u0301"},
    };
    for (const auto& [text, width, lines] : cases) EXPECT_EQ(lines, Broken(text, width)) << text;
}

// A text field may be as wide as its text. Rounding in later calculations must not add a line.
TEST(LinesTest, AMeasuredWidthHoldsItsText) {
    Font font(ReadFont(SmallFontBytes()));
    std::vector<Line> lines;
    for (float size = 20; size < 130; size += 0.7f) {
        const std::vector<Letter> letters = Measured(font, "To AVA: 一丁七 12,480 coins", size);
        const float right = 1820.3f;
        const float left = right - WidthOf(letters);
        BreakLines(letters, right - left, lines);
        EXPECT_EQ(1u, lines.size()) << size;
    }
}

}  // namespace
}  // namespace Fonts
