#include "framework/uikit/text/Paragraph.h"

#include <algorithm>
#include <limits>

namespace Kui {

namespace {

// In units. Letters do not shrink below this size, since they could not be read.
constexpr float SmallestLetters = 18;
constexpr float Step = 0.95f;
// If the room grows with its text, a picture is at most this many lines high or wide.
constexpr float LargestPicture = 3;

// In units. Rounding may change a width a little.
constexpr float Tolerance = 0.5f;

// The "…" of a line that is cut off. Kept, so that lists that move allocate no memory.
std::vector<Fonts::Letter>& Dots() {
    static auto& dots = *new std::vector<Fonts::Letter>;
    return dots;
}

bool IsBroken(Fit fit) {
    return fit == Fit::Wrap || fit == Fit::Lengthen || fit == Fit::Cut;
}

}  // namespace

void Paragraph::Lay(const FontList& fonts, std::span<const Piece> pieces, const Room& room) {
    shrink_ = 1;
    const float usual = pieces.empty() ? SmallestLetters : pieces.front().Style->Size;
    const float least = usual > SmallestLetters ? SmallestLetters / usual : 1;
    Measure(fonts, pieces, room);
    if (room.Fit == Fit::Shrink && size_.X > room.Size.X) {
        shrink_ = std::max(room.Size.X / size_.X, least);
        Measure(fonts, pieces, room);
    }
    while (room.Fit == Fit::Wrap && size_.Y > room.Size.Y && shrink_ * Step >= least) {
        shrink_ *= Step;
        Measure(fonts, pieces, room);
    }
    if (room.Fit == Fit::Cut) CutRows(room.Size.Y);
    Place(room);
}

void Paragraph::Measure(const FontList& fonts, std::span<const Piece> pieces, const Room& room) {
    pieces_.clear();
    letters_.clear();
    fonts_.clear();
    coats_ = 0;
    for (const Piece& piece : pieces) {
        Fonts::Font& font = fonts.Find(piece.Style->Font);
        if (std::ranges::find(fonts_, &font) == fonts_.end()) fonts_.push_back(&font);
        coats_ = std::max(coats_, piece.Style->Coats.size());
        const float size = piece.Style->Size * shrink_;
        MeasuredPiece& measured = pieces_.emplace_back(MeasuredPiece{.Style = piece.Style,
                                                                     .Font = &font,
                                                                     .Picture = piece.Picture,
                                                                     .Up = size * font.Ascent(),
                                                                     .Down = size * font.Descent()});
        if (piece.Picture)
            MeasurePicture(piece, room, measured);
        else
            font.Measure(piece.Text, size, letters_);
        measured.End = letters_.size();
    }
    const float width = IsBroken(room.Fit) ? room.Size.X : std::numeric_limits<float>::infinity();
    Fonts::BreakLines(letters_, width, lines_);
    MeasureRows();
}

// The picture stands in the middle of the line's height.
void Paragraph::MeasurePicture(const Piece& piece, const Room& room, MeasuredPiece& measured) {
    const float line = measured.Up + measured.Down;
    const Vector2 drawn = piece.Picture->Size;
    const float ratio = drawn.X > 0 && drawn.Y > 0 ? drawn.X / drawn.Y : 1;
    Vector2 size = piece.Size * shrink_;
    if (size == Vector2()) size.Y = line;
    if (size.X == 0) size.X = size.Y * ratio;
    if (size.Y == 0) size.Y = size.X / ratio;
    Vector2 most = room.Size;
    if (room.Fit == Fit::Grow) most.X = line * LargestPicture;
    if (room.Fit == Fit::Grow || room.Fit == Fit::Lengthen) most.Y = line * LargestPicture;
    size = size * std::min({1.0f, most.X / size.X, most.Y / size.Y});
    const float middle = (measured.Up - measured.Down) / 2;
    measured.Up = size.Y / 2 + middle;
    measured.Down = size.Y / 2 - middle;
    letters_.push_back({.Advance = size.X});
}

// A line is as high as what reaches furthest in it. An empty line has the height of the piece in which a
// caret would stand.
void Paragraph::MeasureRows() {
    rows_.clear();
    size_ = {};
    if (pieces_.empty()) return;
    std::size_t piece = 0;
    for (const Fonts::Line& line : lines_) {
        while (piece + 1 < pieces_.size() && pieces_[piece].End <= line.Begin) ++piece;
        Row row{.Up = pieces_[piece].Up, .Down = pieces_[piece].Down};
        while (piece + 1 < pieces_.size() && pieces_[piece].End < line.End) {
            ++piece;
            row.Up = std::max(row.Up, pieces_[piece].Up);
            row.Down = std::max(row.Down, pieces_[piece].Down);
        }
        row.Top = size_.Y;
        size_.X = std::max(size_.X, line.Width);
        size_.Y += row.Up + row.Down;
        rows_.push_back(row);
    }
}

// There is always one line.
void Paragraph::CutRows(float height) {
    if (size_.Y <= height || rows_.size() < 2) return;
    do {
        size_.Y = rows_.back().Top;
        rows_.pop_back();
        lines_.pop_back();
    } while (size_.Y > height && rows_.size() > 1);
    // The last one goes on with what stood below it, so that a long word does not leave it empty.
    lines_.back().End = letters_.size();
    lines_.back().Width = std::numeric_limits<float>::infinity();
}

void Paragraph::Place(const Room& room) {
    placed_.clear();
    pictures_.clear();
    const Vector2 area{room.Fit == Fit::Grow ? size_.X : room.Size.X,
                       room.Fit == Fit::Grow || room.Fit == Fit::Lengthen ? size_.Y : room.Size.Y};
    const float top = Before(room.Down, area.Y - size_.Y);
    // If the text does not fit, its beginning shows.
    const auto left = [&](float width) { return Before(room.Across, std::max(area.X - width, 0.0f)); };
    left_ = left(size_.X);
    std::vector<Fonts::Letter>& dots = Dots();
    dots.clear();
    if ((room.Fit == Fit::Cut || (room.Fit == Fit::Shrink && size_.X > area.X + Tolerance)) &&
        !pieces_.empty())
        pieces_[0].Font->Measure("…", pieces_[0].Style->Size * shrink_, dots);
    std::uint32_t piece = 0;
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        Row& row = rows_[i];
        row.Top += top;
        row.Left = left(lines_[i].Width);
        const bool isCut = !dots.empty() && lines_[i].Width > area.X + Tolerance;
        Vector2 place{row.Left, row.Top + row.Up};
        for (std::size_t letter = lines_[i].Begin; letter < lines_[i].End; ++letter) {
            const auto index = static_cast<std::uint32_t>(letter);
            while (pieces_[piece].End <= letter) ++piece;
            const MeasuredPiece& measured = pieces_[piece];
            const float width = letters_[letter].Advance;
            if (isCut &&
                (letters_[letter].Character == U'\n' || place.X + width + dots[0].Advance > area.X)) {
                if (dots[0].Glyph.Shows()) placed_.push_back({dots[0].Glyph, place, 0, index});
                break;
            }
            if (measured.Picture)
                pictures_.push_back({measured.Picture,
                                     {place.X, place.Y - measured.Up, width, measured.Up + measured.Down},
                                     index});
            else if (letters_[letter].Glyph.Shows())
                placed_.push_back({letters_[letter].Glyph, place, piece, index});
            place.X += width;
        }
    }
}

Rectangle Paragraph::CaretAt(std::size_t letter) const {
    if (rows_.empty()) return {};
    const auto after = std::ranges::upper_bound(lines_, letter, {}, &Fonts::Line::Begin);
    const std::size_t line = after == lines_.begin() ? 0 : after - lines_.begin() - 1;
    float x = rows_[line].Left;
    for (std::size_t i = lines_[line].Begin; i < std::min(letter, letters_.size()); ++i)
        x += letters_[i].Advance;
    return {x, rows_[line].Top, 0, rows_[line].Up + rows_[line].Down};
}

void Paragraph::ForEachLine(std::size_t begin, std::size_t end,
                            const std::function<void(const Rectangle&)>& call) const {
    for (const Fonts::Line& line : lines_) {
        const std::size_t first = std::max(begin, line.Begin), last = std::min(end, line.End);
        if (first >= last) continue;
        Rectangle area = CaretAt(first);
        for (std::size_t i = first; i < last; ++i) area.Width += letters_[i].Advance;
        call(area);
    }
}

std::size_t Paragraph::LetterAt(const Vector2& point) const {
    if (rows_.empty()) return 0;
    std::size_t line = 0;
    while (line + 1 < rows_.size() && rows_[line + 1].Top <= point.Y) ++line;
    std::size_t letter = lines_[line].Begin, end = lines_[line].End;
    // After the last blank of a line, the caret would already stand in the next line.
    if (end > letter && line + 1 < rows_.size() && !letters_[end - 1].Glyph.Shows()) --end;
    float x = rows_[line].Left;
    while (letter < end && x + letters_[letter].Advance / 2 < point.X) x += letters_[letter++].Advance;
    return letter;
}

}  // namespace Kui
