#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/fonts/FontFile.h"
#include "platform/fonts/Letter.h"

namespace Fonts {

class Face;

// The pixels of a glyph, row by row from the top left: 0 is empty, 255 is covered. `X` and `Y` are the place
// of the first pixel, seen from the point on the base line where the letter begins; Y counts down.
struct GlyphPicture {
    int X = 0;
    int Y = 0;
    int Width = 0;
    int Height = 0;
    std::vector<std::uint8_t> Coverage;
};

// Several faces as one font. It measures texts in units of the layout and draws glyphs in pixels of the
// screen. Measuring does not depend on pixels, so a text has the same lines on every screen.
//
//     std::vector<Fonts::Letter> letters;
//     font.Measure("Go! 冲！", 48, letters);
//     std::vector<Fonts::Line> lines;
//     Fonts::BreakLines(letters, 400, lines);
//
// Use a font on one thread at a time: Measure keeps what it has looked up.
class Font {
public:
    static constexpr float LargestSize = 1024;

    // Throws std::invalid_argument for a face that cannot be read, and for a font without faces.
    explicit Font(FontFile file);
    ~Font();

    // Adds the letters of a text, `size` units high. Letters that were in the list do not change, so a text
    // of several sizes and fonts is measured piece by piece.
    void Measure(std::string_view text, float size, std::vector<Letter>& letters);

    // How far a line reaches above and below its base line, for a size of 1. The sum is the height of a line.
    float Ascent() const { return ascent_; }
    float Descent() const { return descent_; }

    // Draws a glyph `size` pixels high, at most LargestSize, and `edge` pixels thicker on each side. For an
    // edge in another colour, draw this picture first and the one without an edge over it. All edges of a
    // line come first, since they also go below the neighbours. `shift`, from 0 to 1, moves the glyph to the
    // right by a part of a pixel. The memory of `picture` is used again.
    void Draw(Glyph glyph, float size, float edge, float shift, GlyphPicture& picture) const;

    // Who made the faces, and on which terms they may be used.
    const std::string& Licence() const { return licence_; }
    // The file that the font was made from.
    FontFile File() const;

private:
    // A glyph with its width for a size of 1.
    struct Entry {
        Fonts::Glyph Glyph;
        float Advance = 0;
    };
    static constexpr std::size_t PageSize = 256;
    using Page = std::array<Entry, PageSize>;

    const Entry& Find(char32_t character);
    Entry LookUp(char32_t character) const;
    Entry LookUpIn(std::size_t face, char32_t character) const;
    void SetWide(Letter& letter, float size) const;
    void JoinDashes(Letter& first, Letter& second, float size) const;

    std::vector<std::unique_ptr<Face>> faces_;
    std::string licence_;
    float ascent_;
    float descent_;
    // The index of the face that has Chinese.
    std::size_t wideFace_ = 0;
    // Entries by character, in pages that are made when one of their characters is first asked for.
    std::vector<std::unique_ptr<Page>> pages_;
};

}  // namespace Fonts
