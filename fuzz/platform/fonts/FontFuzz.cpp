#include <span>
#include <stdexcept>

#include "platform/fonts/Font.h"

// A font that can be opened can also be used, whatever its tables contain.
void Try(std::string_view input) {
    try {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(input.data());
        Fonts::Font font(Fonts::ReadFont({bytes, input.size()}));
        std::vector<Fonts::Letter> letters;
        font.Measure("AVo o一——“一”", 20, letters);
        Fonts::GlyphPicture picture;
        for (const Fonts::Letter& letter : letters) {
            if (!letter.Glyph.Shows()) continue;
            font.Draw(letter.Glyph, 20, 0, 0.5f, picture);
            font.Draw(letter.Glyph, 20, 3, 0, picture);
        }
    } catch (const std::invalid_argument&) {
    }
}
