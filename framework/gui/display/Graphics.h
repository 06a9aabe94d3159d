#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/geometry/Matrix.h"
#include "base/geometry/Rectangle.h"
#include "base/geometry/Vector2.h"
#include "base/geometry/shapes/Line2.h"
#include "framework/core/base/Text.h"
#include "framework/gui/display/Color.h"
#include "framework/gui/display/Drawing.schema.h"
#include "framework/gui/display/Image.h"
#include "framework/gui/display/TextLayer.h"
#include "framework/gui/display/VertexBuffer.h"

namespace Varnis::GUI::Display {

// Draws for the 2D runtime. An embedding derives a class from it, and passes it to the code that paints.
//
// Coordinates are in the current transform, with Y pointing down. Transforms turn by radians, arcs are in
// degrees; both begin at +X and turn towards +Y. Pictures are drawn from the picture of the last BeginImage,
// with the current alpha but without the current colour.
//
//     g.PushColor();
//     g.SetColor(Color::COLOR_RED);
//     g.FillRect(0, 0, 20, 20);
//     g.PopColor();
class Graphics : public Disposable {
public:
    using Vector2 = Geometry::Vector2;
    using RectangleF = Geometry::RectangleF;
    using Line2 = Geometry::Line2;

    // ---- How things are drawn from now on. Push keeps a setting, and Pop brings it back; a Pop without a
    // Push raises InvalidOperationException.

    float CurrentPenSize() const noexcept { return pen_.Size; }
    DashStyle CurrentPenStyle() const noexcept { return pen_.Style; }
    void SetPenSize(float size);
    void SetPenStyle(DashStyle style);
    void PushPen() { pens_.push_back(pen_); }
    void PopPen();

    float CurrentFontSize() const noexcept { return font_.Size; }
    FontStyle CurrentFontStyle() const noexcept { return font_.Style; }
    void SetFontSize(float size);
    void SetFontStyle(FontStyle style);
    void PushFont() { fonts_.push_back(font_); }
    void PopFont();

    Blend CurrentBlend() const noexcept { return blend_; }
    void SetBlend(Blend blend);
    void PushBlend() { blends_.push_back(blend_); }
    void PopBlend();

    Color CurrentColor() const noexcept { return paint_.Colour; }
    float CurrentAlpha() const noexcept { return paint_.Alpha; }
    void SetColor(Color color) { SetColor(color, paint_.Alpha); }
    void SetColor(Color color, float alpha);
    void SetAlpha(float alpha) { SetColor(paint_.Colour, alpha); }
    // Multiplies the current alpha by `add`.
    void AddAlpha(float add) { SetAlpha(paint_.Alpha * add); }
    void PushColor() { paints_.push_back(paint_); }
    void PopColor();

    // SetClip replaces the current clip. An empty rectangle clips nothing.
    const RectangleF& CurrentClip() const noexcept { return clip_; }
    void SetClip(const RectangleF& rect);
    void SetClip(float x, float y, float w, float h) { SetClip({x, y, w, h}); }
    void PushClip();
    void PopClip();

    // ---- The transform

    virtual void Translate(const Vector2& pos) = 0;
    virtual void Scale(const Vector2& scale) = 0;
    // Turns about the origin, by radians.
    virtual void Rotate(float angle) = 0;
    virtual void MultiplyTransform(const Geometry::Matrix& tras) = 0;
    virtual void PushTransform() = 0;
    virtual void PopTransform() = 0;
    void Translate(float x, float y) { Translate(Vector2(x, y)); }
    void Scale(float sx, float sy) { Scale(Vector2(sx, sy)); }

    // ---- Pictures

    virtual void BeginImage(const Ref<Image>& image) = 0;
    // Uses the buffer's own indices, other indices, or the vertices in their order.
    virtual void DrawVertex(const VertexBuffer& vertex) = 0;
    virtual void DrawVertex(const VertexBuffer& vertex, std::span<const int> indices,
                            VertexTopology mode) = 0;
    virtual void DrawVertexSequence(const VertexBuffer& vertex, VertexTopology mode) = 0;
    // Stretched to the rectangle.
    virtual void DrawImageZoom(const RectangleF& zoom) = 0;
    // Puts the anchor of the picture at `pos`; without an anchor, its top left corner.
    virtual void DrawImage(const Vector2& pos, Anchor anchor) = 0;
    // Puts the top left corner of the turned picture at `pos`.
    virtual void DrawImageTrans(const Vector2& pos, Trans trans) = 0;
    // Draws a part of the picture, in its own size or stretched.
    virtual void DrawImageRegion(const RectangleF& srcRect, Trans tx, const Vector2& pos) = 0;
    virtual void DrawImageRegion(const RectangleF& srcRect, const RectangleF& dstRect) = 0;
    // Draws the part of the picture that lies between two angles of the ellipse in the rectangle.
    virtual void DrawImageEllipse(const RectangleF& rect, float startAngle, float endAngle) = 0;
    void DrawImage(const Vector2& pos) { DrawImage(pos, Anchor::NONE); }
    void DrawImage(float x, float y, Anchor anchor = Anchor::NONE) { DrawImage(Vector2(x, y), anchor); }
    void DrawImageZoom(float x, float y, float w, float h) { DrawImageZoom(RectangleF(x, y, w, h)); }
    void DrawImageTrans(float x, float y, Trans trans) { DrawImageTrans(Vector2(x, y), trans); }
    void DrawImageRegion(float sx, float sy, float sw, float sh, float dx, float dy, float dw, float dh) {
        DrawImageRegion(RectangleF(sx, sy, sw, sh), RectangleF(dx, dy, dw, dh));
    }
    void DrawImageRegion(float sx, float sy, float w, float h, Trans tx, float dx, float dy) {
        DrawImageRegion(RectangleF(sx, sy, w, h), tx, Vector2(dx, dy));
    }
    void DrawImageEllipse(float sx, float sy, float sw, float sh, float startAngle, float endAngle) {
        DrawImageEllipse(RectangleF(sx, sy, sw, sh), startAngle, endAngle);
    }

    // ---- Texts. A width of 0 or less wraps nothing.

    virtual Vector2 MeasureString(const Text& text) = 0;
    virtual Vector2 MeasureString(const Text& text, int width) = 0;
    virtual void DrawString(const Text& text, const Vector2& pos, Anchor anchor) = 0;
    virtual void DrawString(const Text& text, const RectangleF& region, ImageAnchor anchor) = 0;
    virtual void DrawTextLayer(TextLayer& text, const Vector2& pos, Anchor anchor) = 0;
    virtual void DrawTextLayer(TextLayer& text, const RectangleF& rect, ImageAnchor anchor) = 0;
    void DrawString(const Text& text, const Vector2& pos) { DrawString(text, pos, Anchor::NONE); }
    void DrawString(const Text& text, const RectangleF& region) {
        DrawString(text, region, ImageAnchor::L_T);
    }
    void DrawTextLayer(TextLayer& text, float x, float y, Anchor anchor) {
        DrawTextLayer(text, Vector2(x, y), anchor);
    }
    void DrawTextLayer(TextLayer& text, float x, float y, float w, float h, ImageAnchor anchor) {
        DrawTextLayer(text, RectangleF(x, y, w, h), anchor);
    }

    // ---- Shapes: their outlines by the pen, or filled

    virtual void DrawLine(const Line2& line) = 0;
    virtual void DrawRect(const RectangleF& rect) = 0;
    virtual void FillRect(const RectangleF& rect) = 0;
    virtual void DrawRoundRect(const RectangleF& rect, float rx, float ry) = 0;
    virtual void FillRoundRect(const RectangleF& rect, float rx, float ry) = 0;
    // A part of the ellipse in the rectangle, which begins at startAngle and covers arcAngle.
    virtual void DrawArc(const RectangleF& rect, float startAngle, float arcAngle) = 0;
    virtual void FillArc(const RectangleF& rect, float startAngle, float arcAngle) = 0;
    // `rgba` has the colours of the corners, from the top left around.
    virtual void FillRect4Color(const RectangleF& rect, std::span<const std::uint32_t> rgba) = 0;
    // The last point is joined to the first.
    virtual void DrawPolygon(std::span<const Vector2> points) = 0;
    virtual void FillPolygon(std::span<const Vector2> points) = 0;
    void DrawLine(const Vector2& src, const Vector2& dst) { DrawLine(Line2(src, dst)); }
    void DrawLine(float x1, float y1, float x2, float y2) { DrawLine(Line2(x1, y1, x2, y2)); }
    void DrawRect(float x, float y, float w, float h) { DrawRect(RectangleF(x, y, w, h)); }
    void FillRect(float x, float y, float w, float h) { FillRect(RectangleF(x, y, w, h)); }
    void DrawRoundRect(float x, float y, float w, float h, float rx, float ry) {
        DrawRoundRect(RectangleF(x, y, w, h), rx, ry);
    }
    void FillRoundRect(float x, float y, float w, float h, float rx, float ry) {
        FillRoundRect(RectangleF(x, y, w, h), rx, ry);
    }
    void DrawArc(float x, float y, float w, float h, float startAngle, float arcAngle) {
        DrawArc(RectangleF(x, y, w, h), startAngle, arcAngle);
    }
    void FillArc(float x, float y, float w, float h, float startAngle, float arcAngle) {
        FillArc(RectangleF(x, y, w, h), startAngle, arcAngle);
    }
    void FillRect4Color(float x, float y, float w, float h, std::span<const std::uint32_t> rgba) {
        FillRect4Color(RectangleF(x, y, w, h), rgba);
    }

protected:
    void Disposing() override {}

    // Restores the settings of a new context and forgets all that was pushed, for contexts that begin a
    // frame.
    void Reset();

    // Called after each change, for contexts that also keep the settings elsewhere.
    virtual void InternalSetPen(float /*size*/, DashStyle /*style*/) {}
    virtual void InternalSetFont(float /*size*/, FontStyle /*style*/) {}
    virtual void InternalSetBlend(Blend /*blend*/) {}
    virtual void InternalSetColor(Color /*color*/, float /*alpha*/) {}
    virtual void InternalSetClip(const RectangleF& /*rect*/) {}
    // A clip that is brought back must lie where it was set, whatever the transform is now. A context that
    // takes care of this overrides both.
    virtual void InternalPushClip() {}
    virtual void InternalPopClip(const RectangleF& rect) { InternalSetClip(rect); }

private:
    struct Pen {
        float Size = 1;
        DashStyle Style = DashStyle::Solid;
    };
    struct Font {
        float Size = 9;
        FontStyle Style = FontStyle::STYLE_BOLD;
    };
    struct Paint {
        Color Colour = Color::Green;
        float Alpha = 1;
    };

    Pen pen_;
    Font font_;
    Blend blend_ = Blend::BLEND_MODE_NORMAL;
    Paint paint_;
    RectangleF clip_;
    std::vector<Pen> pens_;
    std::vector<Font> fonts_;
    std::vector<Blend> blends_;
    std::vector<Paint> paints_;
    std::vector<RectangleF> clips_;
};

}  // namespace Varnis::GUI::Display
