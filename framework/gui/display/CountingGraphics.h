/*
 * Replaces real drawing with a report of the calls: the overrides for drawing and state pass a
 * name, and mostly numbers, to one private template, which forwards them to the derived class.
 * That class is a template parameter because Heard takes arguments of varying types, and a member
 * template cannot be virtual. Changes of pen, font, blend, colour and clip arrive through the
 * Internal functions, which Graphics calls after storing the new value. Measuring text answers
 * from the font size and reports nothing.
 */
#pragma once

#include <cstdint>
#include <string_view>

#include "framework/core/util/Utf16.h"
#include "framework/gui/display/Graphics.h"

namespace Varnis::GUI::Display {

// A Graphics that draws nothing. `Hearer` derives from it, and gets the name and the numbers of each call:
//
//     void Heard(std::string_view call, auto... numbers);
//
// Texts are measured as if letters were half as wide as they are high.
template <class Hearer>
class HearingGraphics : public Graphics {
public:
    using Graphics::DrawArc;
    using Graphics::DrawImage;
    using Graphics::DrawImageEllipse;
    using Graphics::DrawImageRegion;
    using Graphics::DrawImageTrans;
    using Graphics::DrawImageZoom;
    using Graphics::DrawLine;
    using Graphics::DrawRect;
    using Graphics::DrawRoundRect;
    using Graphics::DrawString;
    using Graphics::DrawTextLayer;
    using Graphics::FillArc;
    using Graphics::FillRect;
    using Graphics::FillRect4Color;
    using Graphics::FillRoundRect;
    using Graphics::Scale;
    using Graphics::Translate;

    // An override hides the other overloads of its name in the base class. The using declarations
    // above make them visible again.
    void Translate(const Vector2& pos) final { Tell("Translate", pos); }
    void Scale(const Vector2& scale) final { Tell("Scale", scale); }
    void Rotate(float angle) final { Tell("Rotate", angle); }
    // Only the name is passed on, so a hearer cannot tell one matrix from another.
    void MultiplyTransform(const Geometry::Matrix&) final { Tell("MultiplyTransform"); }
    void PushTransform() final { Tell("PushTransform"); }
    void PopTransform() final { Tell("PopTransform"); }

    void BeginImage(const Ref<Image>&) final { Tell("BeginImage"); }
    void DrawVertex(const VertexBuffer&) final { Tell("DrawVertex"); }
    // Heard under the same name as the overload above, without the indices or the topology.
    void DrawVertex(const VertexBuffer&, std::span<const int>, VertexTopology) final { Tell("DrawVertex"); }
    void DrawVertexSequence(const VertexBuffer&, VertexTopology) final { Tell("DrawVertexSequence"); }
    void DrawImageZoom(const RectangleF& zoom) final { Tell("DrawImageZoom", zoom); }
    void DrawImage(const Vector2& pos, Anchor anchor) final { Tell("DrawImage", pos, anchor); }
    void DrawImageTrans(const Vector2& pos, Trans trans) final { Tell("DrawImageTrans", pos, trans); }
    void DrawImageRegion(const RectangleF& srcRect, Trans tx, const Vector2& pos) final {
        Tell("DrawImageRegion", srcRect, tx, pos);
    }
    void DrawImageRegion(const RectangleF& srcRect, const RectangleF& dstRect) final {
        Tell("DrawImageRegion", srcRect, dstRect);
    }
    void DrawImageEllipse(const RectangleF& rect, float startAngle, float endAngle) final {
        Tell("DrawImageEllipse", rect, startAngle, endAngle);
    }

    Vector2 MeasureString(const Text& text) final {
        // Five letters at size 20 measure 50 by 20. An empty text has no width but keeps the full
        // height, and line breaks add no height.
        return {static_cast<float>(LengthUtf16(text)) * CurrentFontSize() / 2, CurrentFontSize()};
    }
    // The number is ignored, so the result is that of the overload above.
    Vector2 MeasureString(const Text& text, int) final { return MeasureString(text); }
    // The text itself is not passed on, only its place and anchor.
    void DrawString(const Text&, const Vector2& pos, Anchor anchor) final { Tell("DrawString", pos, anchor); }
    void DrawString(const Text&, const RectangleF& region, ImageAnchor anchor) final {
        Tell("DrawString", region, anchor);
    }
    void DrawTextLayer(TextLayer&, const Vector2& pos, Anchor anchor) final {
        Tell("DrawTextLayer", pos, anchor);
    }
    void DrawTextLayer(TextLayer&, const RectangleF& rect, ImageAnchor anchor) final {
        Tell("DrawTextLayer", rect, anchor);
    }

    // Split into its two end points, so a hearer needs to handle points but not Line2.
    void DrawLine(const Line2& line) final { Tell("DrawLine", line.P, line.Q); }
    void DrawRect(const RectangleF& rect) final { Tell("DrawRect", rect); }
    void FillRect(const RectangleF& rect) final { Tell("FillRect", rect); }
    void DrawRoundRect(const RectangleF& rect, float rx, float ry) final {
        Tell("DrawRoundRect", rect, rx, ry);
    }
    void FillRoundRect(const RectangleF& rect, float rx, float ry) final {
        Tell("FillRoundRect", rect, rx, ry);
    }
    void DrawArc(const RectangleF& rect, float startAngle, float arcAngle) final {
        Tell("DrawArc", rect, startAngle, arcAngle);
    }
    void FillArc(const RectangleF& rect, float startAngle, float arcAngle) final {
        Tell("FillArc", rect, startAngle, arcAngle);
    }
    // The four colours are left out; only the rectangle is heard.
    void FillRect4Color(const RectangleF& rect, std::span<const std::uint32_t>) final {
        Tell("FillRect4Color", rect);
    }
    // The span goes on as a single argument, so Heard must accept one of any length, even an empty
    // one.
    void DrawPolygon(std::span<const Vector2> points) final { Tell("DrawPolygon", points); }
    void FillPolygon(std::span<const Vector2> points) final { Tell("FillPolygon", points); }

protected:
    // Size and style come together even if only one has changed. PopPen restores them one after
    // the other and is therefore heard as two SetPen calls; PopFont does the same with SetFont.
    void InternalSetPen(float size, DashStyle style) final { Tell("SetPen", size, style); }
    void InternalSetFont(float size, FontStyle style) final { Tell("SetFont", size, style); }
    void InternalSetBlend(Blend blend) final { Tell("SetBlend", blend); }
    void InternalSetColor(Color color, float alpha) final { Tell("SetColor", color, alpha); }
    void InternalSetClip(const RectangleF& rect) final { Tell("SetClip", rect); }

private:
    void Tell(std::string_view call, const auto&... numbers) {
        // Valid only if Hearer is the class that derives from this one, as in `class X : public
        // HearingGraphics<X>`. Heard must be accessible from here, and must not be reached before
        // the constructor of Hearer has begun.
        static_cast<Hearer*>(this)->Heard(call, numbers...);
    }
};

// Only counts the calls.
class CountingGraphics final : public HearingGraphics<CountingGraphics> {
public:
    // Nothing here sets this back to zero. Graphics::Reset even adds five: one each for pen, font,
    // blend, colour and clip.
    std::int64_t Calls = 0;

    void Heard(std::string_view, const auto&...) noexcept { ++Calls; }
};

}  // namespace Varnis::GUI::Display
