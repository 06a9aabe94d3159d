#include "framework/uikit/text/Paragraph.h"

#include <algorithm>
#include <limits>

namespace Kui {

namespace {

// Smaller letters cannot be read.
constexpr float LeastShrink = 0.5f;
constexpr float Step = 0.95f;

float Shift(Align align, float room) {
    return align == Align::First ? 0 : align == Align::Middle ? room / 2 : room;
}

}  // namespace

void Paragraph::Lay(Fonts::Font& font, std::span<const Piece> pieces, const Room& room) {
    shrink_ = 1;
    Measure(font, pieces, room);
    if (room.Fit == Fit::Shrink && size_.X > room.Size.X) {
        shrink_ = std::max(room.Size.X / size_.X, LeastShrink);
        Measure(font, pieces, room);
    }
    while (room.Fit == Fit::Wrap && size_.Y > room.Size.Y && shrink_ * Step > LeastShrink) {
        shrink_ *= Step;
        Measure(font, pieces, room);
    }
    Place(font, room);
}

void Paragraph::Measure(Fonts::Font& font, std::span<const Piece> pieces, const Room& room) {
    pieces_.clear();
    letters_.clear();
    hasEdges_ = false;
    for (const Piece& piece : pieces) {
        font.Measure(piece.Text, piece.Style->Size * shrink_, letters_);
        pieces_.push_back({piece.Style, letters_.size()});
        hasEdges_ = hasEdges_ || piece.Style->Edge > 0;
    }
    const float width = room.Fit == Fit::Wrap ? room.Size.X : std::numeric_limits<float>::infinity();
    Fonts::BreakLines(letters_, width, lines_);
    size_ = {};
    for (const Fonts::Line& line : lines_) {
        size_.X = std::max(size_.X, line.Width);
        size_.Y += HeightOf(font, line);
    }
}

std::uint32_t Paragraph::PieceOf(std::size_t letter) const {
    std::uint32_t piece = 0;
    while (piece + 1 < pieces_.size() && pieces_[piece].End <= letter) ++piece;
    return piece;
}

// That of its largest letters, or of those that a caret would stand among in an empty line.
float Paragraph::HeightOf(const Fonts::Font& font, const Fonts::Line& line) const {
    if (pieces_.empty()) return 0;
    float size = 0;
    const std::uint32_t last = PieceOf(std::max(line.End, line.Begin + 1) - 1);
    for (std::uint32_t piece = PieceOf(line.Begin); piece <= last; ++piece)
        size = std::max(size, pieces_[piece].Style->Size * shrink_);
    return size * (font.Ascent() + font.Descent());
}

void Paragraph::Place(const Fonts::Font& font, const Room& room) {
    placed_.clear();
    if (pieces_.empty()) return;
    const Vector2 area = room.Fit == Fit::Grow ? size_ : room.Size;
    float top = Shift(room.Down, area.Y - size_.Y);
    std::uint32_t piece = 0;
    for (const Fonts::Line& line : lines_) {
        const float height = HeightOf(font, line);
        Vector2 place{Shift(room.Across, area.X - line.Width),
                      top + height * font.Ascent() / (font.Ascent() + font.Descent())};
        for (std::size_t i = line.Begin; i < line.End; ++i) {
            while (pieces_[piece].End <= i) ++piece;
            if (letters_[i].Glyph.Shows()) placed_.push_back({letters_[i].Glyph, place, piece});
            place.X += letters_[i].Advance;
        }
        top += height;
    }
}

}  // namespace Kui
