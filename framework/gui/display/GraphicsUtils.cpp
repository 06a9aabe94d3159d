/*
 * Builds editor shapes, bordered texts and derived colours out of the basic calls of Graphics.
 * Shapes are computed as offsets in radians and turned into degrees just where an arc is drawn.
 * Thick lines share the corners that Band works out, and arrows share the outline from GenCursor.
 * A bordered text is measured first, then moved by its anchor, and then drawn once for each border
 * offset and a last time for the body. Where the transform is moved, it is moved back before the
 * function returns.
 */
#include "framework/gui/display/GraphicsUtils.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

#include "base/geometry/VectorHelper.h"
#include "base/geometry/numbers/Numbers.h"
#include "base/geometry/numbers/Trigonometry.h"

namespace Varnis::GUI::Display::GraphicsUtils {

namespace {

using CMath::RadianToAngle;
namespace Helper = Geometry::VectorHelper;

constexpr float QuarterTurn = 1.5707964f;

Vector2 Polar(float angle, float distance) {
    return Helper::vectorAdd({}, angle, distance);
}

RectangleF Around(const Vector2& centre, float radius) {
    return {centre.X - radius, centre.Y - radius, 2 * radius, 2 * radius};
}

// A thick line: its corners beside the start are A and B, those beside the end C and D.
struct Band {
    Band(float sx, float sy, float dx, float dy, float radius)
        : Start(sx, sy), End(dx, dy), Direction(Helper::GetDegree(Start, End)) {
        // A quarter turn from the direction points across the line. From (0, 0) to (10, 0) with
        // radius 2, A is (0, 2), B (0, -2), C (10, 2) and D (10, -2).
        const Vector2 aside = Polar(Direction + QuarterTurn, radius);
        A = Start + aside, B = Start - aside, C = End + aside, D = End - aside;
    }
    // D comes before C to walk around the outline; in the order A, B, C, D the sides would cross.
    void Fill(Graphics& g) const { g.FillPolygon(std::array{A, B, D, C}); }
    // Half circles run 180 degrees from here. For a line along +X the start cap covers 90 to 270,
    // the side away from the end, and the end cap 270 to 450.
    float StartCap() const { return RadianToAngle(Direction) + 180 - 90; }
    float EndCap() const { return RadianToAngle(Direction) + 360 - 90; }

    Vector2 Start, End;
    // Must stay declared behind Start and End, because members are initialized in this order and
    // the direction is computed from both.
    float Direction;
    Vector2 A, B, C, D;
};

// The places at which a border is drawn. The text itself is at (1, 1).
std::span<const Vector2> OffsetsOf(TextBorderCount border) {
    // Row by row from the top left, without the centre, where the body goes. The indices of the
    // subspans below depend on this order. Static, because the returned span only refers to the
    // array.
    static constexpr Vector2 eight[] = {{0, 0}, {1, 0}, {2, 0}, {0, 1}, {2, 1}, {0, 2}, {1, 2}, {2, 2}};
    static constexpr Vector2 four[] = {{1, 0}, {0, 1}, {2, 1}, {1, 2}};
    const std::span all(eight);
    switch (border) {
        case TextBorderCount::Border:
            return all;
        case TextBorderCount::Border_4:
            return four;
        case TextBorderCount::Shadow_L_T:
            return all.subspan(0, 1);
        case TextBorderCount::Shadow_C_T:
            return all.subspan(1, 1);
        case TextBorderCount::Shadow_R_T:
            return all.subspan(2, 1);
        case TextBorderCount::Shadow_L_C:
            return all.subspan(3, 1);
        case TextBorderCount::Shadow_R_C:
            return all.subspan(4, 1);
        case TextBorderCount::Shadow_L_B:
            return all.subspan(5, 1);
        case TextBorderCount::Shadow:
        case TextBorderCount::Shadow_C_B:
            return all.subspan(6, 1);
        case TextBorderCount::Shadow_R_B:
            return all.subspan(7, 1);
        default:
            return {};
    }
}

}  // namespace

// ---- Shapes

void DrawResize9(Graphics& g, int x, int y, int w, int h, int bsize) {
    const auto width = static_cast<float>(w), height = static_cast<float>(h), b = static_cast<float>(bsize);
    const auto middle = static_cast<float>(w / 2), half = static_cast<float>(h / 2);
    g.PushTransform();
    g.Translate(static_cast<float>(x), static_cast<float>(y));
    g.PushClip();
    // Leaves room for the handles, which stick out of the box by b: with w = 100 and b = 4 they
    // reach from -4 to 104, and the clip from -8 to 108.
    g.SetClip(-2 * b, -2 * b, width + 4 * b, height + 4 * b);
    g.DrawRect(0, 0, width - 1, height - 1);
    const Vector2 handles[] = {{0, 0},      {width, 0},       {0, height}, {width, height},
                               {middle, 0}, {middle, height}, {0, half},   {width, half}};
    for (const Vector2& handle : handles) g.FillRect(Around(handle, b));
    // The clip was pushed after the translation, so it is popped before the transform goes back.
    g.PopClip();
    g.PopTransform();
}

void DrawCross(Graphics& g, float cx, float cy, float cr) {
    g.DrawLine(cx - cr, cy, cx + cr, cy);
    g.DrawLine(cx, cy - cr, cx, cy + cr);
}

void DrawFan(Graphics& g, float direction, float range, float angle) {
    // Without a width both edges would fall on the same line and the arc would be empty.
    if (angle == 0) return g.DrawLine({}, Polar(direction, range));
    const float half = angle * 0.5f;
    // The sector is centred on the direction: for direction 0 and a quarter turn, the arc begins
    // at -45 degrees and covers 90.
    g.DrawArc(Around({}, range), RadianToAngle(direction - half), RadianToAngle(angle));
    g.DrawLine({}, Polar(direction - half, range));
    g.DrawLine({}, Polar(direction + half, range));
}

void FillFan(Graphics& g, float direction, float range, float angle) {
    g.FillArc(Around({}, range), RadianToAngle(direction - angle * 0.5f), RadianToAngle(angle));
}

void DrawLineRect(Graphics& g, float sx, float sy, float dx, float dy, float line_r) {
    const Band band(sx, sy, dx, dy, line_r);
    g.DrawLine(band.A, band.C);
    g.DrawLine(band.B, band.D);
    g.DrawLine(band.A, band.B);
    g.DrawLine(band.C, band.D);
}

void FillLineRect(Graphics& g, float sx, float sy, float dx, float dy, float line_r) {
    Band(sx, sy, dx, dy, line_r).Fill(g);
}

void DrawLineRoundRect(Graphics& g, float sx, float sy, float dx, float dy, float line_r) {
    const Band band(sx, sy, dx, dy, line_r);
    g.DrawLine(band.A, band.C);
    g.DrawLine(band.B, band.D);
    g.DrawArc(Around(band.Start, line_r), band.StartCap(), 180);
    g.DrawArc(Around(band.End, line_r), band.EndCap(), 180);
}

void FillLineRoundRect(Graphics& g, float sx, float sy, float dx, float dy, float line_r) {
    const Band band(sx, sy, dx, dy, line_r);
    band.Fill(g);
    g.FillArc(Around(band.Start, line_r), band.StartCap(), 180);
    g.FillArc(Around(band.End, line_r), band.EndCap(), 180);
}

std::array<Vector2, 9> GenCursor(float sx, float sy, float dx, float dy, float width, float cursor_width,
                                 float cursor_height) {
    const float length = Helper::GetDistance(sx, sy, dx, dy);
    // The length that remains for the shaft once the head is taken off. Length 10, width 2 and a
    // head 6 wide and 4 long give shaft 6, half 1 and tip 3.
    const float shaft = length - std::max(cursor_height, width);
    const float half = width * 0.5f, tip = std::max(cursor_width, width) * 0.5f;
    // Laid out along +Y from the origin, beginning and ending in the middle of the tail.
    std::array<Vector2, 9> points{{{0, 0},
                                   {-half, 0},
                                   {-half, shaft},
                                   {-tip, shaft},
                                   {0, length},
                                   {tip, shaft},
                                   {half, shaft},
                                   {half, 0},
                                   {0, 0}}};
    // The angle points from the end back to the start, so a quarter turn more brings +Y onto the
    // arrow's direction. For an arrow along +X this is 180 + 90 = 270 degrees, which takes (0, 10)
    // to (10, 0).
    const auto turn = static_cast<float>(Trigonometry::Atan2(sy - dy, sx - dx)) + QuarterTurn;
    for (Vector2& point : points) {
        // Turned before it is moved, since the outline is built around the origin.
        Helper::Rotate(point, turn);
        point = point + Vector2(sx, sy);
    }
    return points;
}

void DrawCursor(Graphics& g, float sx, float sy, float dx, float dy, float width, float cursor_width,
                float cursor_height) {
    g.DrawPolygon(GenCursor(sx, sy, dx, dy, width, cursor_width, cursor_height));
}

void FillCursor(Graphics& g, float sx, float sy, float dx, float dy, float width, float cursor_width,
                float cursor_height) {
    g.FillPolygon(GenCursor(sx, sy, dx, dy, width, cursor_width, cursor_height));
}

void DrawGridLines(Graphics& gfx, float startX, float startY, float gridW, float gridH, int xcount,
                   int ycount) {
    const float width = static_cast<float>(xcount) * gridW, height = static_cast<float>(ycount) * gridH;
    gfx.Translate(startX, startY);
    // Inclusive, because n cells need n + 1 lines: 3 columns give 4 lines.
    for (int i = 0; i <= xcount; ++i) {
        const float x = static_cast<float>(i) * gridW;
        gfx.DrawLine(x, 0, x, height);
    }
    for (int i = 0; i <= ycount; ++i) {
        const float y = static_cast<float>(i) * gridH;
        gfx.DrawLine(0, y, width, y);
    }
    gfx.Translate(-startX, -startY);
}

// ---- Texts

Vector2 MeasureBoundsString(Graphics& gfx, const Text& text) {
    return gfx.MeasureString(text) + Vector2(2);
}

Vector2 MeasureBoundsString(Graphics& gfx, const Text& text, int width) {
    return gfx.MeasureString(text, width) + Vector2(2);
}

void DrawStringBounds(Graphics& gfx, const Text& text, Color bodyBrush, Color borderBrush,
                      TextBorderCount borderTime, TextAnchor anchor, const RectangleF& expectRect) {
    // Infinity has no int value; the smallest int is below 0 and therefore wraps nothing.
    const int width =
        std::isinf(expectRect.Width) ? std::numeric_limits<int>::min() : TruncateTo<int>(expectRect.Width);
    const Vector2 size = MeasureBoundsString(gfx, text, width);
    const auto place = static_cast<int>(anchor);
    const bool isPlaced = place > 0 && place <= static_cast<int>(TextAnchor::R_B);
    // The share of the free room that is left of the text, and above it: 0, a half, or 1.
    const auto column = static_cast<float>(isPlaced ? place % 3 : 0) / 2;
    const auto row = static_cast<float>(isPlaced ? place / 3 : 0) / 2;
    RectangleF rect = expectRect;
    // In a rectangle without width the free room is negative, which pulls the text back to its
    // anchor: X = 100, size 40 and column 0.5 give 80. The test also avoids infinity times 0,
    // which is NaN.
    if (column > 0) rect.X += (rect.Width - size.X) * column;
    if (row > 0) rect.Y += (rect.Height - size.Y) * row;
    for (const Vector2& offset : OffsetsOf(borderTime))
        DrawString(gfx, text, borderBrush, offset.X, offset.Y, rect);
    // Drawn last, so that the body covers the border copies where they overlap.
    DrawString(gfx, text, bodyBrush, 1, 1, rect);
}

void DrawString(Graphics& gfx, const Text& text, Color brush, float x, float y, const RectangleF& rect) {
    gfx.Translate(x, y);
    // Replaces the colour but keeps the current alpha, and is not undone afterwards.
    gfx.SetColor(brush);
    if (rect.Width == 0 || rect.Height == 0) {
        gfx.DrawString(text, rect.Location());
    } else {
        gfx.DrawString(text, rect);
    }
    gfx.Translate(-x, -y);
}

// ---- Colours

Color InverseColor(Color c) {
    return {1 - c.R(), 1 - c.G(), 1 - c.B(), c.A()};
}

Color SetAlpha(Color c, float a) {
    // Replaces the alpha, whereas ToAlpha multiplies it.
    return {c.R(), c.G(), c.B(), a};
}

Color ToAlpha(Color src, float alpha) {
    return ToAlphaAndDark(src, alpha, 1);
}

Color ToDark(Color src, float dark) {
    return ToAlphaAndDark(src, 1, dark);
}

Color ToAlphaAndDark(Color src, float alpha, float dark) {
    // A factor above 1 strengthens a channel up to the limit: 0.6 * 2 becomes 1, not 1.2.
    const auto part = [](float channel, float factor) { return std::min(channel * factor, 1.0f); };
    return {part(src.R(), dark), part(src.G(), dark), part(src.B(), dark), part(src.A(), alpha)};
}

}  // namespace Varnis::GUI::Display::GraphicsUtils
