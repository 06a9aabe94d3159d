#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "framework/uikit/drawing/Picture.h"
#include "framework/uikit/packages/Plans.h"
#include "framework/uikit/text/FontList.h"
#include "framework/uikit/text/TextStyle.h"
#include "platform/fonts/Lines.h"

namespace Kui {

// A text whose letters have their places. It is measured once, and drawn as it was measured. All lengths are
// in units, so lines end at the same letters on every screen.
class Paragraph {
public:
    // Letters that look alike, or a picture among them. A plain text is one piece; markup makes several.
    struct Piece {
        std::string_view Text;
        std::shared_ptr<const TextStyle> Style;
        std::shared_ptr<const Kui::Picture> Picture = nullptr;  // if set, Text is not used
        // The size of the picture, in units. A side of 0 follows from the other one, or from the line.
        Vector2 Size = {};
    };
    // How much room there is, and how it is used.
    struct Room {
        Vector2 Size;
        Kui::Fit Fit = Fit::Shrink;
        Align Across = Align::First;
        Align Down = Align::First;
    };

    void Lay(const FontList& fonts, std::span<const Piece> pieces, const Room& room);

    // The size of all lines together. It is larger than the room if the letters cannot become smaller; a
    // single line then ends with "…", unless it runs through its field.
    const Vector2& Size() const noexcept { return size_; }
    // The size of the letters as a share of what their styles say: 1 or less.
    float Shrink() const noexcept { return shrink_; }
    int LineCount() const noexcept { return static_cast<int>(lines_.size()); }

    // ---- For drawing

    struct PlacedLetter {
        Fonts::Glyph Glyph;
        Vector2 Place;  // on the base line, from the corner of the room
        std::uint32_t Piece = 0;
        std::uint32_t Index = 0;  // its number in the text, where pictures count as letters
    };
    struct PlacedPicture {
        std::shared_ptr<const Kui::Picture> Picture;
        Rectangle Area;
        std::uint32_t Index = 0;
    };
    std::span<const PlacedLetter> Letters() const noexcept { return placed_; }
    std::span<const PlacedPicture> Pictures() const noexcept { return pictures_; }
    const TextStyle& StyleOf(const PlacedLetter& letter) const { return *pieces_[letter.Piece].Style; }
    const Fonts::Font& FontOf(const PlacedLetter& letter) const { return *pieces_[letter.Piece].Font; }
    // Each font once.
    std::span<Fonts::Font* const> UsedFonts() const noexcept { return fonts_; }
    // The largest number of coats that a style in this text has.
    std::size_t CoatCount() const noexcept { return coats_; }
    // The left side of the leftmost line.
    float Left() const noexcept { return left_; }

    // ---- For carets. A caret stands before a letter, or after the last one.

    // The caret before this letter: as high as the line, and without width.
    Rectangle CaretAt(std::size_t letter) const;
    // The areas of the letters from `begin` to `end`, line by line.
    void ForEachLine(std::size_t begin, std::size_t end,
                     const std::function<void(const Rectangle&)>& call) const;
    // The letter before which a caret is nearest to a point in the room.
    std::size_t LetterAt(const Vector2& point) const;

private:
    struct MeasuredPiece {
        std::shared_ptr<const TextStyle> Style;
        Fonts::Font* Font = nullptr;
        std::shared_ptr<const Kui::Picture> Picture;
        float Up = 0, Down = 0;  // how far it reaches above and below the base line
        std::size_t End = 0;     // the number of the letter after it
    };
    struct Row {
        float Left = 0, Top = 0, Up = 0, Down = 0;
    };

    void Measure(const FontList& fonts, std::span<const Piece> pieces, const Room& room);
    void MeasurePicture(const Piece& piece, const Room& room, MeasuredPiece& measured);
    void MeasureRows();
    void CutRows(float height);
    void Place(const Room& room);

    std::vector<MeasuredPiece> pieces_;
    std::vector<Fonts::Letter> letters_;
    std::vector<Fonts::Line> lines_;
    std::vector<Row> rows_;  // one for each line
    std::vector<PlacedLetter> placed_;
    std::vector<PlacedPicture> pictures_;
    std::vector<Fonts::Font*> fonts_;
    std::size_t coats_ = 0;
    Vector2 size_;
    float left_ = 0;
    float shrink_ = 1;
};

}  // namespace Kui
