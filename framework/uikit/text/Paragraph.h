#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "framework/uikit/packages/Plans.h"
#include "framework/uikit/text/TextStyle.h"
#include "platform/fonts/Font.h"
#include "platform/fonts/Lines.h"

namespace Kui {

// A text whose letters have their places: measured once, and drawn as it was measured. All is in units, so
// lines end at the same letters on every screen.
class Paragraph {
public:
    // Letters that look alike. A plain text is one piece; markup makes several of it.
    struct Piece {
        std::string_view Text;
        std::shared_ptr<const TextStyle> Style;
    };
    // How much room there is, and how it is used.
    struct Room {
        Vector2 Size;
        Kui::Fit Fit = Fit::Shrink;
        Align Across = Align::First;
        Align Down = Align::First;
    };

    void Lay(Fonts::Font& font, std::span<const Piece> pieces, const Room& room);

    // Of all lines together. Larger than the room only when the letters cannot become smaller.
    const Vector2& Size() const noexcept { return size_; }
    // How much smaller letters are than their styles say.
    float Shrink() const noexcept { return shrink_; }
    int LineCount() const noexcept { return static_cast<int>(lines_.size()); }

    struct PlacedLetter {
        Fonts::Glyph Glyph;
        Vector2 Place;  // on the base line, in the room
        std::uint32_t Piece = 0;
    };
    std::span<const PlacedLetter> Letters() const noexcept { return placed_; }
    const TextStyle& StyleOf(const PlacedLetter& letter) const { return *pieces_[letter.Piece].Style; }
    bool HasEdges() const noexcept { return hasEdges_; }

private:
    struct MeasuredPiece {
        std::shared_ptr<const TextStyle> Style;
        std::size_t End = 0;  // among the letters
    };

    void Measure(Fonts::Font& font, std::span<const Piece> pieces, const Room& room);
    void Place(const Fonts::Font& font, const Room& room);
    float HeightOf(const Fonts::Font& font, const Fonts::Line& line) const;
    std::uint32_t PieceOf(std::size_t letter) const;

    std::vector<MeasuredPiece> pieces_;
    std::vector<Fonts::Letter> letters_;
    std::vector<Fonts::Line> lines_;
    std::vector<PlacedLetter> placed_;
    Vector2 size_;
    float shrink_ = 1;
    bool hasEdges_ = false;
};

}  // namespace Kui
