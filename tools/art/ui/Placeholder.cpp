#include "tools/art/ui/Placeholder.h"

#include <cmath>

#include "framework/uikit/text/Paragraph.h"

namespace Art {

std::shared_ptr<Engine::Texture> DrawPlaceholder(Fonts::Font& font, const Palette& palette,
                                                 const std::string& name, int side) {
    const auto picture = Engine::Texture::Create(side, side);
    const Engine::Colour paper = palette["Stone"], ink = palette["Ink"];
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) picture->SetPixel(x, y, paper);

    const float margin = static_cast<float>(side) / 16, room = static_cast<float>(side) - 2 * margin;
    const auto style = std::make_shared<Kui::TextStyle>();
    style->Size = room / 4;
    const Kui::Paragraph::Piece piece{name, style};
    Kui::Paragraph text;
    text.Lay(Kui::FontList(font), std::span(&piece, 1),
             {Kui::Vector2(room), Kui::Fit::Wrap, Kui::Align::Middle, Kui::Align::Middle});
    Fonts::GlyphPicture glyph;
    for (const Kui::Paragraph::PlacedLetter& letter : text.Letters()) {
        font.Draw(letter.Glyph, style->Size * text.Shrink(), 0, 0, glyph);
        const int left = static_cast<int>(std::lround(letter.Place.X + margin)) + glyph.X;
        const int top = static_cast<int>(std::lround(letter.Place.Y + margin)) + glyph.Y;
        for (int y = 0; y < glyph.Height; ++y)
            for (int x = 0; x < glyph.Width; ++x) {
                const int column = left + x, row = side - 1 - (top + y);
                const int coverage = glyph.Coverage[static_cast<std::size_t>(y * glyph.Width + x)];
                if (column < 0 || row < 0 || column >= side || row >= side || coverage < 128) continue;
                picture->SetPixel(column, row, ink);
            }
    }
    return picture;
}

}  // namespace Art
