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

// What a glyph covers, pixel by pixel from the top left: 0 nothing, 255 all. `X` and `Y` tell where the first
// pixel lies, seen from the place on the base line where the letter begins; Y counts down.
struct GlyphPicture {
    int X = 0;
    int Y = 0;
    int Width = 0;
    int Height = 0;
    std::vector<std::uint8_t> Coverage;
};

// Several faces as one. It measures texts in units of the layout and draws glyphs in pixels of the screen.
// Measures know no pixels, so a text has the same lines on every screen.
//
//     std::vector<Fonts::Letter> letters;
//     font.Measure("Go! 冲！", 48, letters);
//     std::vector<Fonts::Line> lines;
//     Fonts::BreakLines(letters, 400, lines);
//
// A font belongs to one thread at a time: it keeps what it has looked up.
class Font {
public:
    static constexpr float LargestSize = 1024;

    // Raises std::invalid_argument for a face that cannot be read, and for a font without any.
    explicit Font(FontFile file);
    ~Font();

    // Adds the letters of a text, `size` units high. Letters that were there already do not change, so a text
    // of several sizes and fonts is measured piece by piece.
    void Measure(std::string_view text, float size, std::vector<Letter>& letters);

    // How far lines reach above and below their base line, for a size of 1. Together they are the height of a
    // line.
    float Ascent() const { return ascent_; }
    float Descent() const { return descent_; }

    // Draws a glyph `size` pixels high, at most LargestSize, and `edge` pixels thicker on each side. An edge
    // in another colour is such a picture below the one without an edge; it goes below the neighbours too, so
    // a line draws all its edges first. `shift`, from 0 to 1, moves the glyph to the right by a part of a
    // pixel. The room in `picture` is used again.
    void Draw(Glyph glyph, float size, float edge, float shift, GlyphPicture& picture) const;

    // Who made the faces, and on which terms they may be used.
    const std::string& Licence() const { return licence_; }
    // What it was made from.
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
    // The face that has Chinese.
    std::size_t wideFace_ = 0;
    // All characters by their number, as far as somebody has asked for them.
    std::vector<std::unique_ptr<Page>> pages_;
};

}  // namespace Fonts
