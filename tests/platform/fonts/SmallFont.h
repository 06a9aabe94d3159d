#pragma once

#include <fstream>
#include <iterator>
#include <string_view>
#include <vector>

#include "platform/fonts/Font.h"

namespace Fonts {

// The fonts of the game with only a few characters: ASCII, the punctuation that Chinese shares with Latin,
// U+4E00 to U+4E40 and some more. Made by "tools/run font Small.txt Small.font".
inline std::vector<std::uint8_t> SmallFontBytes() {
    std::ifstream file("tests/files/Small.font", std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

inline std::vector<Letter> Measured(Font& font, std::string_view text, float size = 1) {
    std::vector<Letter> letters;
    font.Measure(text, size, letters);
    return letters;
}

inline float WidthOf(const std::vector<Letter>& letters) {
    float width = 0;
    for (const Letter& letter : letters) width += letter.Advance;
    return width;
}

}  // namespace Fonts
