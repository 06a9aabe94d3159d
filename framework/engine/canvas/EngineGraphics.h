#pragma once

#include <memory>
#include <string>
#include <tuple>
#include <vector>

#include "framework/core/collections/HashMap.h"
#include "framework/gui/display/Graphics.h"
#include "framework/gui/text/RichTextLayer.h"
#include "platform/engine/view/Overlay.h"

namespace Varnis::Engine3D::Canvas {

// Draws for the 2D runtime into a list for the painter (Engine::Overlay). One unit is a pixel. Things with
// the same picture, blending and clip become one layer, unless something else lies between them. Only
// pictures of the EngineDriver are drawn.
//
// Lines are at least one pixel wide, and edges are smooth. Dashed lines are drawn without gaps, and round
// corners are arcs.
class EngineGraphics final : public GUI::Display::Graphics {
public:
    void Begin();
    void End();
    const Engine::Overlay& Result() const noexcept { return overlay_; }

    using Graphics::DrawImage;
    using Graphics::DrawImageRegion;
    using Graphics::DrawImageZoom;
    using Graphics::DrawLine;
    using Graphics::DrawString;
    using Graphics::DrawTextLayer;
    using Graphics::Scale;
    using Graphics::Translate;

    using Anchor = GUI::Display::Anchor;
    using ImageAnchor = GUI::Display::ImageAnchor;
    using TextLayer = GUI::Display::TextLayer;
    using Trans = GUI::Display::Trans;
    using VertexBuffer = GUI::Display::VertexBuffer;
    using VertexTopology = GUI::Display::VertexTopology;

    void Translate(const Vector2& pos) override;
    void Scale(const Vector2& scale) override;
    void Rotate(float angle) override;
    void MultiplyTransform(const Geometry::Matrix& tras) override { place_ = tras * place_; }
    void PushTransform() override { places_.push_back(place_); }
    void PopTransform() override;

    void BeginImage(const Ref<GUI::Display::Image>& image) override;
    void DrawVertex(const VertexBuffer& vertex) override;
    void DrawVertex(const VertexBuffer& vertex, std::span<const int> indices, VertexTopology mode) override;
    void DrawVertexSequence(const VertexBuffer& vertex, VertexTopology mode) override;
    void DrawImageZoom(const RectangleF& zoom) override;
    void DrawImage(const Vector2& pos, Anchor anchor) override;
    void DrawImageTrans(const Vector2& pos, Trans trans) override;
    void DrawImageRegion(const RectangleF& srcRect, Trans tx, const Vector2& pos) override;
    void DrawImageRegion(const RectangleF& srcRect, const RectangleF& dstRect) override;
    void DrawImageEllipse(const RectangleF& rect, float startAngle, float endAngle) override;

    Vector2 MeasureString(const Text& text) override { return MeasureString(text, 0); }
    Vector2 MeasureString(const Text& text, int width) override;
    void DrawString(const Text& text, const Vector2& pos, Anchor anchor) override;
    void DrawString(const Text& text, const RectangleF& region, ImageAnchor anchor) override;
    void DrawTextLayer(TextLayer& text, const Vector2& pos, Anchor anchor) override;
    void DrawTextLayer(TextLayer& text, const RectangleF& rect, ImageAnchor anchor) override;

    void DrawLine(const Line2& line) override;
    void DrawRect(const RectangleF& rect) override;
    void FillRect(const RectangleF& rect) override;
    void DrawRoundRect(const RectangleF& rect, float rx, float ry) override;
    void FillRoundRect(const RectangleF& rect, float rx, float ry) override;
    void DrawArc(const RectangleF& rect, float startAngle, float arcAngle) override;
    void FillArc(const RectangleF& rect, float startAngle, float arcAngle) override;
    void FillRect4Color(const RectangleF& rect, std::span<const std::uint32_t> rgba) override;
    void DrawPolygon(std::span<const Vector2> points) override;
    void FillPolygon(std::span<const Vector2> points) override;

protected:
    void Disposing() override;
    void InternalSetClip(const RectangleF& rect) override;
    void InternalPushClip() override { clips_.push_back(clip_); }
    void InternalPopClip(const RectangleF& rect) override;

private:
    using Texture = std::shared_ptr<const Engine::Texture>;
    using Points = std::vector<Vector2>;

    // How something is drawn. Things that are equal in this are drawn together.
    struct Way {
        const Engine::Texture* Picture = nullptr;
        Engine::Overlay::Mix Mix = Engine::Overlay::Mix::Over;
        bool IsGrey = false;
        bool IsClipped = false;
        RectangleF Clip;

        bool operator==(const Way&) const = default;
    };
    struct Item {
        RectangleF Area;
        std::uint32_t FirstIndex = 0;
        std::uint32_t Indices = 0;
        int Next = -1;  // the next item in its batch, -1 for none
    };
    struct Batch {
        EngineGraphics::Way Way;
        Texture Picture;
        int First = -1;
        int Last = -1;
    };
    // Texts that were drawn lately, by everything that decides about their look.
    using TextKey = std::tuple<std::string, float, GUI::Display::FontStyle, std::uint32_t, int>;
    struct WrittenText {
        Ref<GUI::RichText::RichTextLayer> Layer;
        bool IsUsed = true;
    };

    Vector2 OnScreen(const Vector2& point) const { return Vector2::Transform(point, place_); }
    Engine::Colour Paint() const;
    void AddPoint(const Vector2& onScreen, const Vector2& texture, const Engine::Colour& colour);
    // Draws `part` of the present picture, in pixels, into the rectangle `area`.
    void AddPicture(const RectangleF& part, const RectangleF& area, Trans trans = Trans::TRANS_NONE);
    void AddVertices(const VertexBuffer& vertex, const auto& gather);
    void AddItem(std::size_t firstIndex, const Texture& picture);
    Batch& BatchFor(const Way& way, const RectangleF& area);
    // These two take points on the screen, which are no longer transformed.
    void Fill(Points points);
    void Stroke(const Points& points, bool isClosed);
    Points ArcPoints(const RectangleF& rect, float startAngle, float arcAngle) const;
    Points RoundPoints(const RectangleF& rect, float rx, float ry) const;
    GUI::RichText::RichTextLayer& Written(const Text& text, int width);

    Engine::Overlay overlay_;
    std::vector<std::uint32_t> indices_;
    std::vector<Item> items_;
    std::vector<Batch> batches_;

    Geometry::Matrix place_ = Geometry::Matrix::Identity;
    std::vector<Geometry::Matrix> places_;
    RectangleF clip_;  // on the screen; empty when there is no clip
    std::vector<RectangleF> clips_;
    Ref<GUI::Display::Image> image_;
    std::map<TextKey, WrittenText> texts_;
};

}  // namespace Varnis::Engine3D::Canvas
