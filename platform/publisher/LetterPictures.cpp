/*
 * Turns a line of text into RGBA pixels. Measuring and drawing each fill letters_ anew from the
 * font at the size that SetFont left, so a size from Measure fits a later Draw only if text and
 * font settings stay the same. Draw passes over the letters with Write, first for a border or
 * shadow if there is one, then for the text itself, and both passes blend into one Picture.
 */
#include "platform/publisher/LetterPictures.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/assets/Texture.h"
#include "platform/fonts/Characters.h"

namespace Publisher {

namespace {

// Empty pixels on each side of a text, as room for a border.
constexpr int kMargin = 1;
constexpr int kLargest = Engine::Texture::LargestSide;

// How many pixels a slanted letter leans for each pixel of its height.
constexpr float kSlant = 0.2f;

// Rounds up to whole pixels and adds both margins: 10.2 gives 11 + 2 = 13, or 12 if 12 is
// expected. The length is limited before the cast, so the result never exceeds kLargest. An
// expected size of 0 or less sets no limit.
int Fit(float length, int expected) {
    constexpr float largest = kLargest - 2 * kMargin;
    const int whole = static_cast<int>(std::ceil(std::min(length, largest))) + 2 * kMargin;
    return expected > 0 ? std::min(whole, expected) : whole;
}

// Slants a glyph: moves each row to the side by its height above `middle`, which counts from the base line
// down.
void Slant(Fonts::GlyphPicture& glyph, float middle) {
    // With a middle of -6, a row at -16 moves 0.2 * 10 = 2 pixels to the right, and a row at 4
    // moves 2 to the left.
    const auto shiftOf = [&](int row) { return kSlant * (middle - static_cast<float>(glyph.Y + row)); };
    // The shift changes evenly from row to row, so the first and last rows hold its extremes. The
    // glyph needs at least one row.
    const int left = static_cast<int>(std::floor(std::min(shiftOf(0), shiftOf(glyph.Height - 1))));
    const int right = static_cast<int>(std::ceil(std::max(shiftOf(0), shiftOf(glyph.Height - 1))));
    const int width = glyph.Width + right - left;
    std::vector<std::uint8_t> coverage(static_cast<std::size_t>(width) * glyph.Height);
    for (int row = 0; row < glyph.Height; ++row) {
        const float shift = shiftOf(row) - static_cast<float>(left);
        const auto whole = static_cast<std::size_t>(shift);
        const float part = shift - static_cast<float>(whole);
        const std::uint8_t* const from = &glyph.Coverage[static_cast<std::size_t>(row) * glyph.Width];
        std::uint8_t* const to = &coverage[static_cast<std::size_t>(row) * width + whole];
        float rest = 0;
        for (int x = 0; x < glyph.Width; ++x) {
            // Shares each pixel between two columns: with a part of 0.25, a coverage of 200 leaves
            // 150 here and carries 50 to the next column.
            to[x] = static_cast<std::uint8_t>(std::lround(rest + static_cast<float>(from[x]) * (1 - part)));
            rest = static_cast<float>(from[x]) * part;
        }
        // Without a carried rest, the shifted row may already end at the new width, and one more
        // pixel would lie beyond it.
        if (rest > 0) to[glyph.Width] = static_cast<std::uint8_t>(std::lround(rest));
    }
    glyph.X += left;
    glyph.Width = width;
    glyph.Coverage = std::move(coverage);
}

}  // namespace

// The directions form a grid of three by three, read row by row: 10 is up and left, 12 gives X = 1
// and Y = -1, and 18 is down and right. The middle, 14, has no offset, so it doesn't show.
LetterPictures::Border LetterPictures::Border::Of(int count) {
    constexpr int shadow = 1, firstDirected = 10, lastDirected = 18;
    if (count <= 0) return {};
    if (count == shadow) return {0, 1, 1};
    if (count < firstDirected || count > lastDirected) return {1, 0, 0};
    const int direction = count - firstDirected;
    return {0, direction % 3 - 1, direction / 3 - 1};
}

// For example, 5 is bold and underlined, and 8 is all three. Numbers that are not listed, such as
// 0 and 3, give plain letters.
LetterPictures::Style LetterPictures::Style::Of(int number) {
    const auto isOneOf = [number](auto... numbers) { return ((number == numbers) || ...); };
    return {
        .IsBold = isOneOf(1, 5, 7, 8), .IsSlanted = isOneOf(2, 6, 7, 8), .IsUnderlined = isOneOf(4, 5, 6, 8)};
}

// Collects the layers of a text, starting from fully transparent pixels. Callers count rows from
// the top, while the bytes are stored from the bottom row up.
class LetterPictures::Picture {
public:
    Picture(int width, int height)
        : width_(width), height_(height), bytes_(static_cast<std::size_t>(width) * height * 4) {}

    // `x` and `y` are the place of the glyph's first pixel, from the top left.
    void Add(const Fonts::GlyphPicture& glyph, int x, int y, std::uint32_t colour) {
        // Cuts off what lies outside the picture: a glyph at y = -2 starts with its row 2.
        for (int row = std::max(0, -y); row < std::min(glyph.Height, height_ - y); ++row)
            for (int column = std::max(0, -x); column < std::min(glyph.Width, width_ - x); ++column)
                Mix(x + column, y + row, colour,
                    glyph.Coverage[static_cast<std::size_t>(row) * glyph.Width + column]);
    }
    int Width() const { return width_; }
    // Moves the bytes out, so nothing may be added afterwards.
    std::vector<std::uint8_t> Take() { return std::move(bytes_); }

private:
    void Mix(int x, int y, std::uint32_t colour, std::uint8_t coverage) {
        const auto part = [&](int index) { return (colour >> (24 - 8 * index) & 255) / 255.f; };
        std::uint8_t* const pixel = &bytes_[(static_cast<std::size_t>(height_ - 1 - y) * width_ + x) * 4];
        const float above = part(3) * static_cast<float>(coverage) / 255;
        const float below = static_cast<float>(pixel[3]) / 255 * (1 - above);
        const float alpha = above + below;
        // Avoids a division by zero below, where both layers are transparent.
        if (alpha <= 0) return;
        // Colours are stored without being multiplied by alpha, hence the division: opaque white
        // with a coverage of 128 on an empty pixel stays 255 in colour and gets an alpha of 128.
        for (int i = 0; i < 3; ++i)
            pixel[i] = static_cast<std::uint8_t>(
                std::lround((part(i) * 255 * above + static_cast<float>(pixel[i]) * below) / alpha));
        pixel[3] = static_cast<std::uint8_t>(std::lround(alpha * 255));
    }

    const int width_;
    const int height_;
    std::vector<std::uint8_t> bytes_;
};

bool LetterPictures::HasFont() {
    // As long as the source returns null, each later call asks it again.
    if (font_ == nullptr && source_ != nullptr) font_ = source_();
    return font_ != nullptr;
}

void LetterPictures::SetFont(float size, const Style& style) {
    size_ = std::clamp(size, 1.f, Fonts::Font::LargestSize);
    style_ = style;
}

std::optional<LetterPictures::Size> LetterPictures::Measure(std::string_view text, int expectedWidth,
                                                            int expectedHeight) {
    if (!HasFont()) return std::nullopt;
    letters_.clear();
    font_->Measure(text, size_, letters_);
    float width = 0;
    for (const Fonts::Letter& letter : letters_) width += letter.Advance;
    return Size{Fit(width, expectedWidth), Fit(Height(), expectedHeight)};
}

// Measures at size 1, so that one stored width serves all sizes and the caller multiplies by its
// own. The bytes must yield at least one letter.
float LetterPictures::AloneAdvance(char32_t character, std::string_view bytes) {
    constexpr std::size_t known = 0x10000;
    if (alone_.empty()) alone_.resize(known, -1);
    const std::size_t place = std::min<std::size_t>(character, known - 1);
    // Characters from 0xFFFF up share the last place, so it is measured anew each time.
    if (alone_[place] < 0 || place == known - 1) {
        std::vector<Fonts::Letter> letter;
        font_->Measure(bytes, 1, letter);
        alone_[place] = letter.front().Advance;
    }
    return alone_[place];
}

bool LetterPictures::MeasureBeginnings(std::string_view text, std::vector<float>& widths, float& height) {
    if (!HasFont()) return false;
    letters_.clear();
    font_->Measure(text, size_, letters_);
    widths.clear();
    widths.reserve(text.size());
    float before = 0;
    for (const Fonts::Letter& letter : letters_) {
        // Text is shortened by one character for each letter, which keeps the bytes in step with
        // letters_.
        const std::size_t bytes = letter.Character < 0x80 ? 1 : Fonts::FirstCharacter(text).Bytes;
        // With a neighbour, the letter may be narrower (kerning) or look different, so its width alone counts
        // here.
        const float alone = AloneAdvance(letter.Character, text.substr(0, bytes)) * size_;
        const auto width = static_cast<float>(Fit(before + alone, 0));
        // A character that takes two UTF-16 units gets its width twice, so that widths can be
        // indexed by unit.
        for (int unit = 0; unit < letter.Units; ++unit) widths.push_back(width);
        before += letter.Advance;
        text.remove_prefix(bytes);
    }
    height = static_cast<float>(Fit(Height(), 0));
    return true;
}

std::optional<std::vector<std::uint8_t>> LetterPictures::Draw(std::string_view text, std::uint32_t colour,
                                                              const Border& border,
                                                              std::uint32_t borderColour, const Size& size) {
    if (!HasFont() || size.Width < 1 || size.Height < 1 || size.Width > kLargest || size.Height > kLargest)
        return std::nullopt;
    // Measures again, as letters_ may still hold another text or size.
    letters_.clear();
    font_->Measure(text, size_, letters_);
    Picture picture(size.Width, size.Height);
    if (border.Shows()) Write(border, borderColour, picture);
    Write({}, colour, picture);
    return picture.Take();
}

void LetterPictures::Write(const Border& border, std::uint32_t colour, Picture& picture) {
    Fonts::GlyphPicture glyph;
    // Counts from the top of the picture: an ascent of 0.8 at size 20 puts the base line at 1 + 16
    // = 17.
    const int baseLine = kMargin + static_cast<int>(std::lround(font_->Ascent() * size_));
    const float edge = static_cast<float>(border.Width) + (style_.IsBold ? size_ / 64 : 0);
    if (style_.IsUnderlined) {
        // At size 32 the line is 2 pixels high and starts 3 below the base line. A border of 1
        // makes it 4 high, starting at 2, so it sticks out equally above and below.
        const int height = std::max(1, static_cast<int>(std::lround(size_ / 16))) + 2 * border.Width;
        const int y = std::max(1, static_cast<int>(std::lround(size_ / 10))) - border.Width;
        // The line also crosses the margins, so that it has no gap between two pictures that stand side by
        // side.
        glyph = {0, y, picture.Width(), height, {}};
        glyph.Coverage.assign(static_cast<std::size_t>(glyph.Width) * height, 255);
        picture.Add(glyph, border.X, baseLine + y + border.Y, colour);
    }
    float x = kMargin;
    for (const Fonts::Letter& letter : letters_) {
        if (letter.Glyph.Shows()) {
            // The whole part places the glyph and the font gets the fraction, so 12.3 becomes 12
            // and 0.3 and the spacing isn't rounded letter by letter.
            const float whole = std::floor(x);
            font_->Draw(letter.Glyph, size_, edge, x - whole, glyph);
            // Slants around the middle of small letters, so that both ends move equally far.
            if (style_.IsSlanted && glyph.Height > 0) Slant(glyph, size_ * -0.3f);
            picture.Add(glyph, static_cast<int>(whole) + glyph.X + border.X, baseLine + glyph.Y + border.Y,
                        colour);
        }
        // Letters that show nothing, such as spaces, still take their room.
        x += letter.Advance;
    }
}

}  // namespace Publisher
