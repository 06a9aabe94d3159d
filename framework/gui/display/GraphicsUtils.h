#pragma once

#include <array>

#include "framework/gui/data/Texts.schema.h"
#include "framework/gui/display/Graphics.h"

// Draws what editors need: handles, sectors, thick lines, arrows, grids, and texts with a border. Angles are
// in radians. The functions leave the context as it was, except that a text leaves its colour.
namespace Varnis::GUI::Display::GraphicsUtils {

using Data::TextAnchor;
using Data::TextBorderCount;
using Geometry::RectangleF;
using Geometry::Vector2;

// A box with eight square handles, which reach `bsize` to each side of their places.
void DrawResize9(Graphics& g, int x, int y, int w, int h, int bsize);
void DrawCross(Graphics& g, float cx, float cy, float cr);

// A sector of a circle around the origin, `angle` wide. With an angle of 0, DrawFan draws a single line.
void DrawFan(Graphics& g, float direction, float range, float angle);
void FillFan(Graphics& g, float direction, float range, float angle);

// A thick line that reaches `line_r` to each side. Its ends are straight, or round.
void DrawLineRect(Graphics& g, float sx, float sy, float dx, float dy, float line_r);
void FillLineRect(Graphics& g, float sx, float sy, float dx, float dy, float line_r);
void DrawLineRoundRect(Graphics& g, float sx, float sy, float dx, float dy, float line_r);
void FillLineRoundRect(Graphics& g, float sx, float sy, float dx, float dy, float line_r);

// The outline of an arrow to (dx, dy), whose last point is the first one again. The head is at least as wide
// and as long as the shaft is wide.
std::array<Vector2, 9> GenCursor(float sx, float sy, float dx, float dy, float width, float cursor_width,
                                 float cursor_height);
void DrawCursor(Graphics& g, float sx, float sy, float dx, float dy, float width, float cursor_width,
                float cursor_height);
void FillCursor(Graphics& g, float sx, float sy, float dx, float dy, float width, float cursor_width,
                float cursor_height);

void DrawGridLines(Graphics& gfx, float startX, float startY, float gridW, float gridH, int xcount,
                   int ycount);

// ---- Texts. The border takes a unit on each side.

Vector2 MeasureBoundsString(Graphics& gfx, const Text& text);
Vector2 MeasureBoundsString(Graphics& gfx, const Text& text, int width);
void DrawStringBounds(Graphics& gfx, const Text& text, Color bodyBrush, Color borderBrush,
                      TextBorderCount borderTime, TextAnchor anchor, const RectangleF& expectRect);
// Puts the anchor of the text at (x, y).
inline void DrawStringBounds(Graphics& gfx, const Text& text, Color bodyBrush, Color borderBrush,
                             TextBorderCount borderTime, TextAnchor anchor, float x, float y) {
    DrawStringBounds(gfx, text, bodyBrush, borderBrush, borderTime, anchor, {x, y, 0, 0});
}
inline void DrawStringBounds(Graphics& gfx, const Text& text, Color bodyBrush, Color borderBrush,
                             TextBorderCount borderTime, float x, float y) {
    DrawStringBounds(gfx, text, bodyBrush, borderBrush, borderTime, TextAnchor::L_T, x, y);
}
// Draws a text into a rectangle that is moved by (x, y). If the rectangle is empty, the text begins at its
// corner.
void DrawString(Graphics& gfx, const Text& text, Color brush, float x, float y, const RectangleF& rect);

// ---- Colours made from others. Components are limited to 1.0, except in SetAlpha.

Color InverseColor(Color c);
Color SetAlpha(Color c, float a);
Color ToAlpha(Color src, float alpha);
Color ToDark(Color src, float dark);
Color ToAlphaAndDark(Color src, float alpha, float dark);

}  // namespace Varnis::GUI::Display::GraphicsUtils
