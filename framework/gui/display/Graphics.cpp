/*
 * Holds the current pen, font, blend, paint and clip with a stack of saved values for each, and
 * passes changes on to the Internal functions. Setters store a value before they pass it on.
 * Popping goes through the setters, except for the clip, which has Internal calls of its own for
 * push and pop.
 */
#include "framework/gui/display/Graphics.h"

namespace Varnis::GUI::Display {

namespace {

template <class T>
T Pop(std::vector<T>& stack) {
    // Thrown before anything changes, so a pop too many leaves the current state as it was.
    if (stack.empty()) throw InvalidOperationException("Stack empty.");
    const T last = stack.back();
    stack.pop_back();
    return last;
}

}  // namespace

void Graphics::Reset() {
    pens_.clear();
    fonts_.clear();
    blends_.clear();
    paints_.clear();
    clips_.clear();
    pen_ = {};
    font_ = {};
    InternalSetPen(pen_.Size, pen_.Style);
    InternalSetFont(font_.Size, font_.Style);
    SetBlend(Blend::BLEND_MODE_NORMAL);
    SetColor(Paint().Colour, Paint().Alpha);
    SetClip({});
}

void Graphics::SetPenSize(float size) {
    pen_.Size = size;
    InternalSetPen(pen_.Size, pen_.Style);
}

void Graphics::SetPenStyle(DashStyle style) {
    pen_.Style = style;
    InternalSetPen(pen_.Size, pen_.Style);
}

void Graphics::PopPen() {
    const Pen last = Pop(pens_);
    // InternalSetPen runs twice here, first with the old size and the style that is still current.
    SetPenSize(last.Size);
    SetPenStyle(last.Style);
}

void Graphics::SetFontSize(float size) {
    font_.Size = size;
    InternalSetFont(font_.Size, font_.Style);
}

void Graphics::SetFontStyle(FontStyle style) {
    font_.Style = style;
    InternalSetFont(font_.Size, font_.Style);
}

void Graphics::PopFont() {
    const Font last = Pop(fonts_);
    SetFontSize(last.Size);
    SetFontStyle(last.Style);
}

void Graphics::SetBlend(Blend blend) {
    blend_ = blend;
    InternalSetBlend(blend);
}

void Graphics::PopBlend() {
    SetBlend(Pop(blends_));
}

void Graphics::SetColor(Color color, float alpha) {
    paint_ = {color, alpha};
    InternalSetColor(color, alpha);
}

void Graphics::PopColor() {
    const Paint last = Pop(paints_);
    SetColor(last.Colour, last.Alpha);
}

void Graphics::SetClip(const RectangleF& rect) {
    clip_ = rect;
    InternalSetClip(rect);
}

void Graphics::PushClip() {
    clips_.push_back(clip_);
    InternalPushClip();
}

void Graphics::PopClip() {
    clip_ = Pop(clips_);
    // Gets the restored rectangle, so an implementation needs no stack of its own.
    InternalPopClip(clip_);
}

}  // namespace Varnis::GUI::Display
