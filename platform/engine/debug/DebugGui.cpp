/*
 * Draws windows, scroll views, buttons, texts and pictures into one Overlay, anew in each pass.
 * RunPass clears the last result, lets the handlers of the pass call the drawing methods, and
 * finishes what is left. Rectangles collect in papers_ and letters in texts_ until Finish turns
 * them into layers with the clip of room_. That clip may therefore change only after Finish, which
 * Inside sees to for windows and scroll views. The lines in broken_ and the sheet in glyphs_
 * outlast a pass and belong to the present font.
 */
#include "platform/engine/debug/DebugGui.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/engine/MainThread.h"

namespace Engine {

namespace {

constexpr Colour Panel = Colour::Of(0xFFF6E0);
constexpr Colour Frame = Colour::Of(0x2B2350);
constexpr Colour Edge = Colour::Of(0xC9D2EE);
constexpr Colour Ink = Colour::Of(0x2B2350);

constexpr float TextSize = 18;
constexpr float LineHeight = 24;
constexpr float TitleHeight = 22;
constexpr float TitleSize = 16;
constexpr float Margin = 6;
// How strongly a background is tinted, of 255, so that text on it stays readable.
constexpr int Share = 96;

Colour Paper(const Colour& colour) {
    // A part of 0 becomes 159, and 255 stays 255.
    const auto pale = [](int part) { return static_cast<std::uint8_t>(255 - (255 - part) * Share / 255); };
    return {pale(colour.R), pale(colour.G), pale(colour.B), colour.A};
}

}  // namespace

// Makes an area the room for all drawing as long as it lives, then brings the outer room back,
// even when the content throws. Both ends call Finish first, since a layer takes the clip that
// holds when it is finished.
class DebugGui::Inside {
public:
    Inside(DebugGui& gui, const Rectangle& area, const Vector2& scrolled) : gui_(gui), outer_(gui.room_) {
        gui_.Finish();
        const Rectangle onScreen = gui_.OnScreen(area);
        // With an area at 100 and 50 scrolled, the origin is 50, so content at 50 appears at the
        // top of the area. The clip can only shrink, so inner content stays within the outer one.
        gui_.room_ = {onScreen.Location() - scrolled, Rectangle::Intersect(outer_.Clip, onScreen),
                      outer_.Window};
    }
    ~Inside() {
        gui_.Finish();
        gui_.room_ = outer_;
    }

private:
    DebugGui& gui_;
    const Room outer_;
};

void DebugGui::SetFont(std::shared_ptr<FontAsset> font) {
    // The sheet and the broken lines were made with the old font. Kept lines would be used again
    // for the same text.
    glyphs_ = nullptr;
    broken_ = {};
    font_ = std::move(font);
}

void DebugGui::RunPass(MainThread& mainThread) {
    overlay_.Clear();
    windows_.clear();
    // A sheet that is first made during the pass begins its frame in Write instead.
    if (glyphs_) glyphs_->Atlas().BeginFrame();
    pass_.CallEach([&](std::exception_ptr error) { mainThread.Report(std::move(error)); }, *this);
    Finish();
    pointer_.Clear();
    if (glyphs_) glyphs_->Update();
}

// ---- What one sees

void DebugGui::Window(const Rectangle& area, std::string_view title, const std::function<void()>& content) {
    // This needs the outer room, so it comes before Inside changes it.
    windows_.push_back(OnScreen(area));
    // From here on, 0, 0 is the corner of the window itself, so the content has to leave the upper
    // 22 units to the title.
    const Inside window(*this, area, {});
    room_.Window = windows_.back();
    Fill({0, 0, area.Width, area.Height}, Frame);
    Fill({2, TitleHeight, area.Width - 4, area.Height - TitleHeight - 2}, Panel);
    Write(title, {Margin, 0, area.Width - 2 * Margin, TitleHeight}, TitleSize, {});
    content();
}

void DebugGui::ScrollView(const Rectangle& area, Vector2& position, const Vector2& size,
                          const std::function<void(const Rectangle& seen)>& content) {
    const Vector2 moved = pointer_.TakeMove(room_.Window, Rectangle::Intersect(room_.Clip, OnScreen(area)));
    const auto within = [](float place, float whole, float part) {
        return std::clamp(place, 0.0f, std::max(whole - part, 0.0f));
    };
    // The content follows the pointer, so a move down lowers the position. Content 500 high in an
    // area of 200 scrolls from 0 to 300, and content that fits stays at 0.
    position = {within(position.X - moved.X, size.X, area.Width),
                within(position.Y - moved.Y, size.Y, area.Height)};
    {
        // This room ends before the bar is drawn, so the bar does not scroll with the content.
        const Inside view(*this, area, position);
        content({position.X, position.Y, area.Width, area.Height});
    }
    // Without something to scroll there is no bar, and the division below would be by 0 for equal
    // heights.
    if (size.Y <= area.Height) return;
    constexpr float Width = 6, Shortest = 24;
    // For 800 in an area of 200, the bar is 50 high. At position 300 of 600 it has gone half of
    // the 150 that are left, so it stands at 75.
    const float height = std::max(area.Height * area.Height / size.Y, std::min(Shortest, area.Height));
    const float way = position.Y / (size.Y - area.Height) * (area.Height - height);
    Fill({area.Right() - Width, area.Y + way, Width, height}, Edge);
}

bool DebugGui::Button(const Rectangle& area, std::string_view text, const Colour& colour) {
    // Only the part that can be seen takes clicks, and a button scrolled out of view is not even
    // drawn.
    const Rectangle seen = Rectangle::Intersect(room_.Clip, OnScreen(area));
    if (seen.IsEmpty()) return false;
    Fill(area, Edge);
    Fill({area.X, area.Y, area.Width - 1, area.Height - 2}, Paper(colour));
    Write(text, {area.X + Margin, area.Y, area.Width - 2 * Margin, area.Height - 2},
          std::min(TextSize, area.Height * 0.75f), Ink);
    return pointer_.TakeClick(room_.Window, seen);
}

void DebugGui::TextArea(const Rectangle& area, std::string_view text) {
    Fill(area, {});
    BreakLines(text, area.Width - 2 * Margin);
    float top = area.Y + Margin;
    for (const Fonts::Line& line : broken_.Lines) {
        const Rectangle place = OnScreen({area.X, top, area.Width, LineHeight});
        // Lines run downwards, so after the first that does not fit or lies below the clip, no
        // other can be seen. Lines above the clip are only skipped, since later ones may show.
        if (top + LineHeight > area.Bottom() || place.Y > room_.Clip.Bottom()) break;
        if (place.Intersects(room_.Clip))
            Write(std::span(broken_.Letters).subspan(line.Begin, line.End - line.Begin),
                  {area.X + Margin, top, area.Width, LineHeight}, TextSize, Ink);
        top += LineHeight;
    }
}

void DebugGui::Image(const Rectangle& area, std::shared_ptr<const Texture> picture) {
    // What was drawn before has to lie below the picture, and a layer has just one picture, so
    // this one gets its own.
    Finish();
    // The negative height turns the picture over: its upper edge takes 1 and its lower edge 0.
    AddRectangle(papers_, OnScreen(area), {0, 1, 1, -1}, {});
    FinishLayer(papers_, std::move(picture));
}

float DebugGui::HeightOf(std::string_view text, float width) {
    BreakLines(text, width - 2 * Margin);
    // Three lines need 3 * 24 + 12 = 84. Without a font there are no lines, which leaves 12.
    return static_cast<float>(broken_.Lines.size()) * LineHeight + 2 * Margin;
}

void DebugGui::BreakLines(std::string_view text, float width) {
    // Only the last text is kept. HeightOf and TextArea take off the same margins, so asking for
    // the height and then drawing at the same width breaks the lines once.
    if (!font_ || (broken_.Text == text && broken_.Width == width)) return;
    broken_.Text = text;
    broken_.Width = width;
    broken_.Letters.clear();
    font_->Font->Measure(text, TextSize, broken_.Letters);
    Fonts::BreakLines(broken_.Letters, width, broken_.Lines);
}

// ---- How it is drawn

void DebugGui::Fill(const Rectangle& area, const Colour& colour) {
    AddRectangle(papers_, OnScreen(area), {}, colour);
}

void DebugGui::Write(std::string_view text, const Rectangle& area, float size, const Colour& colour) {
    if (!font_) return;
    letters_.clear();
    font_->Font->Measure(text, size, letters_);
    Write(letters_, area, size, colour);
}

void DebugGui::Write(std::span<const Fonts::Letter> letters, const Rectangle& area, float size,
                     const Colour& colour) {
    // The middle of capital letters above their base line, as a share of their size.
    constexpr float Middle = 0.35f;
    if (!glyphs_) {
        glyphs_ = std::make_unique<GlyphSheet>(*font_->Font);
        glyphs_->Atlas().BeginFrame();
    }
    const Rectangle place = OnScreen(area);
    // The base line is rounded to a whole number: a place at 100, 24 high, with size 18 gives 112
    // + 6.3, so 118.
    const float base = std::round(place.Y + place.Height / 2 + Middle * size);
    float x = place.X;
    for (const Fonts::Letter& letter : letters) {
        // Text is cut before the first letter that would cross the right edge; it does not wrap
        // here.
        if (x + letter.Advance > place.Right()) return;
        const Fonts::PlacedGlyph glyph = glyphs_->Atlas().Place(letter.Glyph, size, 0, x, base);
        x += letter.Advance;
        const auto& from = glyph.Area;
        // A glyph without a picture, such as a space, draws nothing, but has moved x already.
        if (from.Width == 0) continue;
        const Vector2 first = GlyphSheet::Place(from.x(), from.y()),
                      share = GlyphSheet::Place(from.width(), from.height());
        AddRectangle(texts_,
                     {static_cast<float>(glyph.X), static_cast<float>(glyph.Y), from.width(), from.height()},
                     {first.X, first.Y, share.X, share.Y}, colour);
    }
}

void DebugGui::AddRectangle(std::vector<Overlay::Point>& points, const Rectangle& area,
                            const Rectangle& texture, const Colour& colour) {
    points.push_back({{area.Left(), area.Top()}, {texture.Left(), texture.Top()}, colour});
    points.push_back({{area.Right(), area.Top()}, {texture.Right(), texture.Top()}, colour});
    points.push_back({{area.Right(), area.Bottom()}, {texture.Right(), texture.Bottom()}, colour});
    points.push_back({{area.Left(), area.Bottom()}, {texture.Left(), texture.Bottom()}, colour});
}

// Rectangles go first, so that texts lie on them. Between two calls the order of Fill and Write
// does not matter: a later Fill still lies below an earlier text.
void DebugGui::Finish() {
    FinishLayer(papers_, nullptr);
    FinishLayer(texts_, glyphs_ ? glyphs_->Texture() : nullptr);
}

void DebugGui::FinishLayer(std::vector<Overlay::Point>& points, std::shared_ptr<const Texture> picture) {
    if (points.empty()) return;
    const auto start = static_cast<std::uint32_t>(overlay_.Triangles.size());
    // Each four points are a rectangle of two triangles. With 8 points in the overlay, the second
    // rectangle gets 12, 13, 14 and 12, 14, 15. The points must be added after this loop, which
    // counts from the old size.
    for (std::size_t i = 0; i < points.size(); i += 4)
        for (const std::size_t corner : {0, 1, 2, 0, 2, 3})
            overlay_.Triangles.push_back(static_cast<std::uint32_t>(overlay_.Points.size() + i + corner));
    overlay_.Points.insert(overlay_.Points.end(), points.begin(), points.end());
    const Rectangle& clip = room_.Clip;
    overlay_.Layers.push_back({.Start = start,
                               .Count = static_cast<std::uint32_t>(overlay_.Triangles.size()) - start,
                               .Picture = std::move(picture),
                               .IsClipped = true,
                               .Clip = {clip.X, clip.Y, clip.Width, clip.Height}});
    points.clear();
}

}  // namespace Engine
