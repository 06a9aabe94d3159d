#include "framework/uikit/drawing/Canvas.h"

#include <algorithm>
#include <cmath>

#include "framework/uikit/packages/Plans.h"
#include "framework/uikit/text/Paragraph.h"

namespace Kui {

using Engine::Overlay;

namespace {

// How far back a new thing looks for others with its texture.
constexpr int FurthestBatch = 12;

std::uint8_t Times(std::uint8_t a, std::uint8_t b) {
    return static_cast<std::uint8_t>((a * b + 127) / 255);
}
Colour Times(const Colour& a, const Colour& b) {
    return {Times(a.R, b.R), Times(a.G, b.G), Times(a.B, b.B), Times(a.A, b.A)};
}

}  // namespace

void Canvas::Begin(const Affine& toScreen) {
    overlay_.Clear();
    items_.clear();
    batches_.clear();
    clips_.clear();
    states_.clear();
    states_.push_back({.ToScreen = toScreen});
    for (const auto& glyphs : glyphs_) glyphs->Atlas().BeginFrame();
    lacksLetters_ = false;
}

void Canvas::End() {
    for (const Batch& batch : batches_) {
        const auto start = static_cast<std::uint32_t>(overlay_.Triangles.size());
        for (int i = batch.First; i >= 0; i = items_[i].Next)
            for (std::uint32_t corner = items_[i].FirstPoint, count = items_[i].Rectangles; count > 0;
                 --count, corner += 4)
                for (const std::uint32_t next : {0, 1, 2, 0, 2, 3})
                    overlay_.Triangles.push_back(corner + next);
        const Rectangle& clip = batch.Way.Clip;
        overlay_.Layers.push_back({.Start = start,
                                   .Count = static_cast<std::uint32_t>(overlay_.Triangles.size()) - start,
                                   .Picture = batch.Texture,
                                   .Mix = batch.Way.Mix,
                                   .IsGrey = batch.Way.IsGrey,
                                   .IsClipped = batch.Way.IsClipped,
                                   .Clip = {clip.X, clip.Y, clip.Width, clip.Height}});
    }
    for (const auto& glyphs : glyphs_) glyphs->Update();
}

void Canvas::Enter(const Affine& toParent, float alpha, const Colour& tint, bool isGrey) {
    const State outer = states_.back();
    states_.push_back(
        {outer.ToScreen * toParent, outer.Alpha * alpha, Times(outer.Tint, tint), outer.IsGrey || isGrey});
}

void Canvas::EnterClip(const Rectangle& area) {
    const Rectangle clip = states_.back().ToScreen(area);
    clips_.push_back(clips_.empty() ? clip : Rectangle::Intersect(clips_.back(), clip));
}

Colour Canvas::Mixed(const Colour& colour) const {
    Colour mixed = Times(colour, states_.back().Tint);
    mixed.A = static_cast<std::uint8_t>(std::lround(static_cast<float>(mixed.A) * states_.back().Alpha));
    return mixed;
}

void Canvas::AddRectangle(const Affine& toScreen, const Rectangle& area, const Vector2& upperLeft,
                          const Vector2& lowerRight, const Colour& colour) {
    const auto add = [&](float x, float y, float u, float v) {
        overlay_.Points.push_back({toScreen(Vector2(x, y)), {u, v}, colour});
    };
    add(area.Left(), area.Top(), upperLeft.X, upperLeft.Y);
    add(area.Right(), area.Top(), lowerRight.X, upperLeft.Y);
    add(area.Right(), area.Bottom(), lowerRight.X, lowerRight.Y);
    add(area.Left(), area.Bottom(), upperLeft.X, lowerRight.Y);
}

void Canvas::AddItem(std::uint32_t firstPoint, const std::shared_ptr<const Engine::Texture>& texture,
                     Overlay::Mix mix) {
    const auto count = static_cast<std::uint32_t>(overlay_.Points.size()) - firstPoint;
    if (count == 0) return;
    Vector2 first = overlay_.Points[firstPoint].Place, last = first;
    for (const Overlay::Point& point : std::span(overlay_.Points).subspan(firstPoint)) {
        first = {std::min(first.X, point.Place.X), std::min(first.Y, point.Place.Y)};
        last = {std::max(last.X, point.Place.X), std::max(last.Y, point.Place.Y)};
    }
    Rectangle area(first.X, first.Y, last.X - first.X, last.Y - first.Y);
    Way way{.Texture = texture.get(), .Mix = mix, .IsGrey = states_.back().IsGrey};
    if (!clips_.empty()) {
        if (!clips_.back().Intersects(area)) return overlay_.Points.resize(firstPoint);
        // What lies inside as a whole needs no clip, and joins others more easily.
        if (!clips_.back().Contains(area)) {
            way.IsClipped = true;
            way.Clip = clips_.back();
            area = Rectangle::Intersect(area, clips_.back());
        }
    }
    Batch& batch = BatchFor(way, area);
    if (!batch.Texture) batch.Texture = texture;
    const int item = static_cast<int>(items_.size());
    items_.push_back({area, firstPoint, count / 4});
    (batch.Last >= 0 ? items_[batch.Last].Next : batch.First) = item;
    batch.Last = item;
    batch.Area = batch.Area.IsEmpty() ? area : Rectangle::Union(batch.Area, area);
}

// The last one like it that nothing between covers. Otherwise a new one.
Canvas::Batch& Canvas::BatchFor(const Way& way, const Rectangle& area) {
    const int count = static_cast<int>(batches_.size());
    for (int i = count - 1; i >= std::max(0, count - FurthestBatch); --i) {
        if (batches_[i].Way == way) return batches_[i];
        if (Touches(batches_[i], area)) break;
    }
    batches_.push_back({.Way = way, .Texture = nullptr, .Area = {}});
    return batches_.back();
}

bool Canvas::Touches(const Batch& batch, const Rectangle& area) const {
    if (!batch.Area.Intersects(area)) return false;
    for (int i = batch.First; i >= 0; i = items_[i].Next)
        if (items_[i].Area.Intersects(area)) return true;
    return false;
}

void Canvas::Draw(const Picture& picture, const Rectangle& area, const Colour& colour) {
    if (!picture.Sheet || !picture.Sheet->Texture) return;
    const Sides& outside = picture.Outside;
    const Sides& corners = picture.Corners;
    const Vector2 drawn = picture.Size + outside.Sum();
    // What lies outside grows with a picture that has no corners.
    const Vector2 times = picture.HasCorners() ? Vector2(1) : area.Size() / picture.Size;
    // Where the nine parts begin and end: in the node, and as shares of the picture. Corners share a room
    // that is too small for them.
    struct Cut {
        float Place, Share;
    };
    const auto cut = [](float start, float length, float first, float last, float whole) {
        const float fitting = std::min(1.0f, length / std::max(first + last, 1e-3f));
        return std::array<Cut, 4>{{{start, 0},
                                   {start + first * fitting, first / whole},
                                   {start + length - last * fitting, 1 - last / whole},
                                   {start + length, 1}}};
    };
    const auto across = cut(area.X - outside.Left * times.X, area.Width + outside.Sum().X * times.X,
                            corners.Left, corners.Right, drawn.X);
    const auto down = cut(area.Y - outside.Top * times.Y, area.Height + outside.Sum().Y * times.Y,
                          corners.Top, corners.Bottom, drawn.Y);
    const auto firstPoint = static_cast<std::uint32_t>(overlay_.Points.size());
    const Vector2 range = picture.LowerRight - picture.UpperLeft;
    const Colour mixed = Mixed(colour);
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            const Cut &left = across[column], &right = across[column + 1], &top = down[row],
                      &bottom = down[row + 1];
            if (right.Place <= left.Place || bottom.Place <= top.Place) continue;
            AddRectangle(states_.back().ToScreen,
                         {left.Place, top.Place, right.Place - left.Place, bottom.Place - top.Place},
                         picture.UpperLeft + range * Vector2(left.Share, top.Share),
                         picture.UpperLeft + range * Vector2(right.Share, bottom.Share), mixed);
        }
    AddItem(firstPoint, picture.Sheet->Texture, picture.Mix);
}

void Canvas::DrawPart(const Picture& picture, const Rectangle& area, const Vector2& first,
                      const Vector2& last, const Colour& colour) {
    if (!picture.Sheet || !picture.Sheet->Texture) return;
    const auto firstPoint = static_cast<std::uint32_t>(overlay_.Points.size());
    const Vector2 range = (picture.LowerRight - picture.UpperLeft) / (picture.Size + picture.Outside.Sum());
    const auto place = [&](const Vector2& share) {
        return picture.UpperLeft +
               range * (Vector2(picture.Outside.Left, picture.Outside.Top) + picture.Size * share);
    };
    AddRectangle(states_.back().ToScreen, area, place(first), place(last), Mixed(colour));
    AddItem(firstPoint, picture.Sheet->Texture, picture.Mix);
}

void Canvas::Fill(const Rectangle& area, const Colour& colour, const Sheet* sheet) {
    const auto firstPoint = static_cast<std::uint32_t>(overlay_.Points.size());
    std::shared_ptr<const Engine::Texture> texture;
    Vector2 white;
    if (sheet && sheet->HasWhite && sheet->Texture) {
        texture = sheet->Texture;
        white = {WhitePixels * 0.5f / static_cast<float>(texture->Width()),
                 1 - WhitePixels * 0.5f / static_cast<float>(texture->Height())};
    }
    AddRectangle(states_.back().ToScreen, area, white, white, Mixed(colour));
    AddItem(firstPoint, texture, Overlay::Mix::Over);
}

// ---- Letters

GlyphSheet& Canvas::GlyphsOf(const Fonts::Font& font) {
    for (const auto& glyphs : glyphs_)
        if (&glyphs->Font() == &font) return *glyphs;
    glyphs_.push_back(std::make_unique<GlyphSheet>(font));
    glyphs_.back()->Atlas().BeginFrame();
    return *glyphs_.back();
}

void Canvas::Write(const Paragraph& paragraph, const Vector2& place) {
    for (const Fonts::Font* const font : paragraph.UsedFonts()) {
        GlyphSheet& glyphs = GlyphsOf(*font);
        const auto firstPoint = static_cast<std::uint32_t>(overlay_.Points.size());
        // The coats of a letter lie below its neighbours, too.
        for (int coat = static_cast<int>(paragraph.CoatCount()) - 1; coat >= -1; --coat)
            WriteLetters(paragraph, place, glyphs, coat);
        AddItem(firstPoint, glyphs.Texture(), Overlay::Mix::Over);
    }
    for (const Paragraph::PlacedPicture& picture : paragraph.Pictures()) {
        const Rectangle& area = picture.Area;
        Draw(*picture.Picture, {area.X + place.X, area.Y + place.Y, area.Width, area.Height});
    }
}

namespace {

// Of a letter with its four points, as they lie in the text.
void ColourCorners(std::span<Overlay::Point, 4> points, const Paragraph& paragraph,
                   const Paragraph::PlacedLetter& letter, const Rectangle& area, const auto& mixed) {
    // Letters reach so far above and below their base line, in sizes.
    constexpr float Above = 0.85f, Below = 0.1f;
    const TextStyle& style = paragraph.StyleOf(letter);
    const float size = style.Size * paragraph.Shrink();
    const auto at = [&](float x, float y) {
        const float down = (y - letter.Place.Y) / size;
        return mixed(style.Colours.At(
            {(x - paragraph.Left()) / paragraph.Size().X, (down + Above) / (Above + Below)}));
    };
    points[0].Colour = at(area.Left(), area.Top());
    points[1].Colour = at(area.Right(), area.Top());
    points[2].Colour = at(area.Right(), area.Bottom());
    points[3].Colour = at(area.Left(), area.Bottom());
}

}  // namespace

void Canvas::WriteLetters(const Paragraph& paragraph, const Vector2& place, GlyphSheet& glyphs, int coat) {
    const Affine& toScreen = states_.back().ToScreen;
    // Letters that rest stand on whole pixels. Those that turn or grow are drawn once in a size near to what
    // one sees, and stretched.
    float scale = toScreen.EvenScale();
    const float resting = states_.front().ToScreen.EvenScale();
    const bool rests = scale > 0 && (scale == resting || resting == 0);
    if (!rests) {
        const float size =
            std::sqrt(std::abs(toScreen.Right.X * toScreen.Down.Y - toScreen.Right.Y * toScreen.Down.X));
        scale = resting * std::exp2(std::ceil(std::log2(std::max(size / resting, 0.25f))));
    }
    const Affine stretched = toScreen * Affine{{1 / scale, 0}, {0, 1 / scale}, {}};
    const Affine onPixels;
    const Vector2 origin = rests ? toScreen(place) : place * scale;
    for (const Paragraph::PlacedLetter& letter : paragraph.Letters()) {
        const TextStyle& style = paragraph.StyleOf(letter);
        if (&paragraph.FontOf(letter) != &glyphs.Font()) continue;
        if (coat >= static_cast<int>(style.Coats.size())) continue;
        const float size = paragraph.Shrink() * scale;
        const TextStyle::Coat worn = coat < 0 ? TextStyle::Coat() : style.Coats[coat];
        const Vector2 pen = origin + letter.Place * scale + Vector2(0, worn.Drop * size);
        const Fonts::PlacedGlyph glyph =
            glyphs.Atlas().Place(letter.Glyph, style.Size * size, worn.Width * size, pen.X, pen.Y);
        const auto& area = glyph.Area;
        if (area.Width == 0) {
            lacksLetters_ = true;
            continue;
        }
        const Rectangle on(static_cast<float>(glyph.X), static_cast<float>(glyph.Y), area.width(),
                           area.height());
        AddRectangle(rests ? onPixels : stretched, on, GlyphSheet::Place(area.x(), area.y()),
                     GlyphSheet::Place(area.x() + area.width(), area.y() + area.height()),
                     Mixed(coat < 0 ? style.Colours.UpperLeft : worn.Colour));
        if (coat >= 0 || style.Colours.IsOneColour()) continue;
        const Vector2 inText = (on.Location() - origin) / scale;
        ColourCorners(std::span(overlay_.Points).last<4>(), paragraph, letter,
                      {inText.X, inText.Y, on.Width / scale, on.Height / scale},
                      [this](const Colour& colour) { return Mixed(colour); });
    }
}

}  // namespace Kui
