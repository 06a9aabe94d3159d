/*
 * Collects what is painted in a frame as points, triangles and layers of an overlay. Begin empties
 * the lists, the drawing methods append points in screen coordinates and indices to them, and End
 * writes the layers. Each drawing method notes the number of indices before it adds its own and
 * then calls AddItem, which turns the new ones into an item, applies the clip and hangs it on a
 * batch of the same kind. Fewer batches mean fewer layers, yet things that overlap must keep their
 * order. Laid out texts are kept from frame to frame while they are in use.
 */
#include "framework/engine/canvas/EngineGraphics.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <utility>

#include "base/geometry/CMath.h"
#include "base/geometry/numbers/Trigonometry.h"
#include "framework/engine/driver/images/EngineImage.h"
#include "framework/engine/driver/images/EngineVertexBuffer.h"
#include "framework/gui/UIFactory.h"

namespace Varnis::Engine3D::Canvas {

using Engine::Overlay;
using Geometry::Matrix;
using GUI::Display::Blend;
using Impl::EngineImage;
using Impl::EngineVertexBuffer;

namespace {

// How many batches are searched for one that a new thing can join.
constexpr int FurthestBatch = 12;

using Vector2 = Geometry::Vector2;
using RectangleF = Geometry::RectangleF;

std::uint8_t Share(float part) {
    // Values outside 0 to 1 are clamped first, since they would not fit in a byte. 0.5 gives
    // 127.5, which is rounded to 128.
    return static_cast<std::uint8_t>(std::lround(std::clamp(part, 0.0f, 1.0f) * 255));
}

// The rectangle around the points that `place` gives for the elements of the list.
template <class List, class Place>
RectangleF AreaOf(const List& list, const Place& place) {
    // The list must not be empty. Starting from its first point rather than from zero keeps the
    // origin out of the area.
    Vector2 first = place(list.front()), last = first;
    for (const auto& one : list) {
        const Vector2 point = place(one);
        first = {std::min(first.X, point.X), std::min(first.Y, point.Y)};
        last = {std::max(last.X, point.X), std::max(last.Y, point.Y)};
    }
    return {first.X, first.Y, last.X - first.X, last.Y - first.Y};
}

// The corners go clockwise from the top left. AddPicture counts quarter turns by this order, and
// FillRect4Color assigns its colours by it.
std::array<Vector2, 4> CornersOf(const RectangleF& r) {
    return {{{r.Left(), r.Top()}, {r.Right(), r.Top()}, {r.Right(), r.Bottom()}, {r.Left(), r.Bottom()}}};
}

// Twice the area of the triangle. It is above 0 when the points go round clockwise on the screen.
float Turn(const Vector2& a, const Vector2& b, const Vector2& c) {
    // With Y pointing down, the points (0,0), (1,0), (1,1) give 1 * 1 - 0 * 1 = 1, which is
    // clockwise.
    return (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X);
}

// Cuts a polygon into triangles, one corner after another. Its points go round clockwise.
void CutIntoTriangles(std::span<const Vector2> points, std::uint32_t first,
                      std::vector<std::uint32_t>& indices) {
    // Holds the positions of the points that are not yet cut off. Each round gives one triangle
    // and removes one point, so 5 points give 3 triangles.
    std::vector<std::uint32_t> left(points.size());
    std::iota(left.begin(), left.end(), 0u);
    const auto isCorner = [&](std::size_t i) {
        const std::size_t count = left.size();
        const Vector2 &a = points[left[(i + count - 1) % count]], &b = points[left[i]],
                      &c = points[left[(i + 1) % count]];
        // A corner that bends inwards cannot be cut off, but a flat one may be.
        if (Turn(a, b, c) < 0) return false;
        // No remaining point may lie in the triangle, or the cut would cover ground outside the
        // polygon. The three corners are in `left` too and would count as inside, so points with
        // their coordinates are passed over.
        return std::ranges::none_of(left, [&](std::uint32_t other) {
            const Vector2& p = points[other];
            return p != a && p != b && p != c && Turn(a, b, p) >= 0 && Turn(b, c, p) >= 0 &&
                   Turn(c, a, p) >= 0;
        });
    };
    while (left.size() >= 3) {
        std::size_t corner = 0;
        while (corner < left.size() && !isCorner(corner)) ++corner;
        // A polygon whose lines cross may have no such corner.
        if (corner == left.size()) corner = 0;
        // Adding `count` before the remainder avoids going below zero: corner 0 of 4 takes the
        // points 3, 0 and 1.
        const std::size_t count = left.size();
        for (const std::size_t i : {corner + count - 1, corner, corner + 1})
            indices.push_back(first + left[i % count]);
        left.erase(left.begin() + static_cast<std::ptrdiff_t>(corner));
    }
}

// How much of the width and height lies before the anchor: 0 at the left or top, 1 at the right or bottom.
Vector2 PartBefore(GUI::Display::Anchor anchor) {
    using enum GUI::Display::Anchor;
    const auto has = [anchor](GUI::Display::Anchor side) { return (anchor & side) == side; };
    // The centre is tested before the far side. With neither flag the part is 0, which means left
    // or top.
    return {has(ANCHOR_HCENTER) ? 0.5f
            : has(ANCHOR_RIGHT) ? 1.0f
                                : 0.0f,
            has(ANCHOR_VCENTER)  ? 0.5f
            : has(ANCHOR_BOTTOM) ? 1.0f
                                 : 0.0f};
}
Vector2 PartBefore(GUI::Display::ImageAnchor anchor) {
    // The values run row by row through a grid of 3 by 3. Value 5 is column 2 in row 1 and gives 1
    // and 0.5, the middle of the right side.
    const int point = static_cast<int>(anchor);
    return {static_cast<float>(point % 3) / 2, static_cast<float>(point / 3) / 2};
}

}  // namespace

void EngineGraphics::Begin() {
    overlay_.Clear();
    indices_.clear();
    items_.clear();
    batches_.clear();
    places_.clear();
    clips_.clear();
    place_ = Matrix::Identity;
    Reset();
    // Written sets the mark again for each text that this frame measures or draws, and End removes
    // those left without it.
    for (auto& [key, text] : texts_) text.IsUsed = false;
}

void EngineGraphics::End() {
    // Batches are written in the order in which they were made, and that is the order of the
    // layers.
    for (const Batch& batch : batches_) {
        const auto start = static_cast<std::uint32_t>(overlay_.Triangles.size());
        // The items of a batch may lie scattered in indices_, because other batches grew in
        // between. Copying them one after another gives the layer a single unbroken range. A
        // negative index ends the chain.
        for (int i = batch.First; i >= 0; i = items_[static_cast<std::size_t>(i)].Next) {
            const Item& item = items_[static_cast<std::size_t>(i)];
            const auto first = indices_.begin() + item.FirstIndex;
            overlay_.Triangles.insert(overlay_.Triangles.end(), first, first + item.Indices);
        }
        Overlay::Layer layer;
        // Two items with 6 and 3 indices in the first batch give Start 0 and Count 9, and the next
        // layer starts at 9.
        layer.Start = start;
        layer.Count = static_cast<std::uint32_t>(overlay_.Triangles.size()) - start;
        layer.Picture = batch.Picture;
        layer.Mix = batch.Way.Mix;
        layer.IsGrey = batch.Way.IsGrey;
        layer.IsClipped = batch.Way.IsClipped;
        layer.Clip = {batch.Way.Clip.X, batch.Way.Clip.Y, batch.Way.Clip.Width, batch.Way.Clip.Height};
        overlay_.Layers.push_back(std::move(layer));
    }
    // The layer is disposed before its entry goes, for afterwards nothing here could reach it.
    std::erase_if(texts_, [](const auto& entry) {
        if (!entry.second.IsUsed) entry.second.Layer->Dispose();
        return !entry.second.IsUsed;
    });
    // The picture does not last into the next frame. Until BeginImage is called again, the image
    // methods draw nothing.
    image_ = nullptr;
}

void EngineGraphics::Disposing() {
    for (auto& [key, text] : texts_) text.Layer->Dispose();
    texts_.clear();
}

// ---- Where things are

void EngineGraphics::Translate(const Vector2& pos) {
    // The new step stands on the left of the product here and also in Scale and Rotate. Exchanging
    // the factors would put things elsewhere, so the three must keep to one order.
    place_ = Matrix::CreateTranslation(pos.X, pos.Y, 0) * place_;
}

void EngineGraphics::Scale(const Vector2& scale) {
    place_ = Matrix::CreateScale(scale.X, scale.Y, 1) * place_;
}

void EngineGraphics::Rotate(float angle) {
    place_ = Matrix::CreateRotationZ(angle) * place_;
}

void EngineGraphics::PopTransform() {
    if (places_.empty()) throw InvalidOperationException("Stack empty.");
    place_ = places_.back();
    places_.pop_back();
}

void EngineGraphics::InternalSetClip(const RectangleF& rect) {
    // The clip is kept in screen coordinates, so later changes of place_ do not move it. It is the
    // upright rectangle around the placed corners: a 10 x 10 square turned by 45 degrees gives one
    // about 14.1 wide.
    clip_ = {};
    if (rect.IsEmpty()) return;
    clip_ = AreaOf(CornersOf(rect), [this](const Vector2& corner) { return OnScreen(corner); });
}

void EngineGraphics::InternalPopClip(const RectangleF&) {
    clip_ = clips_.back();
    clips_.pop_back();
}

// ---- Layers

Engine::Colour EngineGraphics::Paint() const {
    // The two alphas are multiplied: a colour at 0.5 painted at 0.5 gives 0.25, stored as 64.
    const GUI::Display::Color color = CurrentColor();
    return {color.R8(), color.G8(), color.B8(), Share(color.A() * CurrentAlpha())};
}

void EngineGraphics::AddPoint(const Vector2& onScreen, const Vector2& texture, const Engine::Colour& colour) {
    overlay_.Points.push_back({onScreen, texture, colour});
}

void EngineGraphics::AddItem(std::size_t firstIndex, const Texture& picture) {
    // Without new indices there is nothing to draw, and AreaOf could not take an empty list.
    if (indices_.size() == firstIndex) return;
    RectangleF area = AreaOf(std::span(indices_).subspan(firstIndex),
                             [this](std::uint32_t index) { return overlay_.Points[index].Place; });
    // The way holds all that things must have in common to share a layer, so whatever a layer
    // needs besides its triangles has to be part of it. The bare pointer serves to compare
    // pictures, while the batch keeps the texture itself.
    Way way{.Picture = picture.get(),
            .Mix = CurrentBlend() == Blend::BLEND_MODE_SCREEN ? Overlay::Mix::Add : Overlay::Mix::Over,
            .IsGrey = CurrentBlend() == Blend::BLEND_MODE_GRAY};
    // An empty clip_ stands for no clipping.
    if (!clip_.IsEmpty()) {
        // A thing wholly outside the clip is taken back by dropping its indices. Its points stay
        // in the overlay, where no triangle uses them.
        if (!clip_.Intersects(area)) return indices_.resize(firstIndex);
        // Without a clip of its own, a thing can join others more easily.
        if (!clip_.Contains(area)) {
            way.IsClipped = true;
            way.Clip = clip_;
            // Only the visible part can cover something, so the smaller area lets later things
            // join more batches. With a clip from 0 to 100, a thing from 90 to 120 counts as 90 to
            // 100.
            area = RectangleF::Intersect(area, clip_);
        }
    }
    Batch& batch = BatchFor(way, area);
    batch.Picture = picture;
    // The item goes to the end of its batch's chain, so things within a batch keep the order in
    // which they were drawn. The links are positions in items_ and stay right when the list grows.
    const int item = static_cast<int>(items_.size());
    items_.push_back({area, static_cast<std::uint32_t>(firstIndex),
                      static_cast<std::uint32_t>(indices_.size() - firstIndex)});
    (batch.Last >= 0 ? items_[static_cast<std::size_t>(batch.Last)].Next : batch.First) = item;
    batch.Last = item;
}

// The last batch of the same kind, if no batch behind it covers the area. Otherwise a new one.
EngineGraphics::Batch& EngineGraphics::BatchFor(const Way& way, const RectangleF& area) {
    const auto covers = [&](const Batch& batch) {
        for (int i = batch.First; i >= 0; i = items_[static_cast<std::size_t>(i)].Next)
            if (items_[static_cast<std::size_t>(i)].Area.Intersects(area)) return true;
        return false;
    };
    // The search goes back from the newest batch. Joining an older one moves the new thing below
    // all batches behind it, which is allowed only if none of their items touches its area. With
    // batches A and B, a new thing of kind A joins A if it is clear of B, and otherwise starts a
    // third batch. The limit keeps the cost of each item low.
    int looks = FurthestBatch;
    for (auto batch = batches_.rbegin(); batch != batches_.rend() && looks > 0; ++batch, --looks) {
        // Overlap with the matching batch itself does not matter, since the thing is appended
        // after that batch's items.
        if (batch->Way == way) return *batch;
        if (covers(*batch)) break;
    }
    return batches_.emplace_back(Batch{.Way = way, .Picture = nullptr});
}

// ---- Pictures

void EngineGraphics::BeginImage(const Ref<GUI::Display::Image>& image) {
    image_ = image;
}

void EngineGraphics::AddPicture(const RectangleF& part, const RectangleF& area, Trans trans) {
    const auto image = image_.As<EngineImage>();
    const Texture texture = image ? image->TextureWithMask() : nullptr;
    if (!texture) return;
    // These are texture units for one pixel of the image. If MaxU is 0.5 for an image 100 wide, x
    // = 50 becomes 0.25.
    const float width = image->MaxU() / static_cast<float>(image->Width());
    const float height = image->MaxV() / static_cast<float>(image->Height());
    const std::array<Vector2, 4> from = CornersOf(part), to = CornersOf(area);
    // The lowest two bits count quarter turns clockwise. With one turn, screen corner 0 takes
    // picture corner (0 + 4 - 1) % 4 = 3, so the bottom left of the picture appears at the top
    // left.
    const int turns = static_cast<int>(trans) & 3;
    const bool isMirrored = static_cast<int>(trans) >= static_cast<int>(Trans::TRANS_MIRROR);
    const auto first = static_cast<std::uint32_t>(overlay_.Points.size());
    const std::size_t firstIndex = indices_.size();
    for (std::size_t i = 0; i < 4; ++i) {
        // The picture is mirrored first, and then turned.
        std::size_t corner = (i + 4 - static_cast<std::size_t>(turns)) % 4;
        // Flipping the lowest bit exchanges corners 0 and 1 as well as 2 and 3, which swaps left
        // and right.
        if (isMirrored) corner ^= 1;
        // The vertical coordinate is turned over, as the image counts Y from the top and the
        // texture from the other end. The current colour plays no part here, only the current
        // alpha.
        AddPoint(OnScreen(to[i]), {from[corner].X * width, 1 - from[corner].Y * height},
                 {255, 255, 255, Share(CurrentAlpha())});
    }
    // Two triangles share the diagonal from corner 0 to corner 2.
    for (const std::uint32_t next : {0, 1, 2, 0, 2, 3}) indices_.push_back(first + next);
    AddItem(firstIndex, texture);
}

void EngineGraphics::DrawImageZoom(const RectangleF& zoom) {
    if (!image_) return;
    AddPicture({0, 0, static_cast<float>(image_->Width()), static_cast<float>(image_->Height())}, zoom);
}

void EngineGraphics::DrawImage(const Vector2& pos, Anchor anchor) {
    if (!image_) return;
    const Vector2 size(static_cast<float>(image_->Width()), static_cast<float>(image_->Height()));
    // An image of 40 x 20 anchored by its right and bottom at (100, 100) gets its corner at (60,
    // 80).
    const Vector2 corner = pos - size * PartBefore(anchor);
    DrawImageZoom({corner.X, corner.Y, size.X, size.Y});
}

void EngineGraphics::DrawImageTrans(const Vector2& pos, Trans trans) {
    if (!image_) return;
    DrawImageRegion({0, 0, static_cast<float>(image_->Width()), static_cast<float>(image_->Height())}, trans,
                    pos);
}

void EngineGraphics::DrawImageRegion(const RectangleF& srcRect, Trans tx, const Vector2& pos) {
    // An odd value contains a quarter turn, which exchanges width and height: a region of 30 x 10
    // then covers 10 x 30.
    const bool isOnSide = (static_cast<int>(tx) & 1) != 0;
    AddPicture(
        srcRect,
        {pos.X, pos.Y, isOnSide ? srcRect.Height : srcRect.Width, isOnSide ? srcRect.Width : srcRect.Height},
        tx);
}

void EngineGraphics::DrawImageRegion(const RectangleF& srcRect, const RectangleF& dstRect) {
    AddPicture(srcRect, dstRect);
}

void EngineGraphics::DrawImageEllipse(const RectangleF& rect, float startAngle, float endAngle) {
    const auto image = image_.As<EngineImage>();
    const Texture texture = image ? image->TextureWithMask() : nullptr;
    if (!texture) return;
    const auto first = static_cast<std::uint32_t>(overlay_.Points.size());
    const std::size_t firstIndex = indices_.size();
    // The centre comes first, because the triangles below form a fan around it.
    Points points{rect.Center()};
    std::ranges::copy(ArcPoints(rect, startAngle, endAngle - startAngle), std::back_inserter(points));
    for (const Vector2& point : points) {
        // The place within the rectangle, from 0 to 1 each way, picks the same place in the whole
        // image. The arc thus cuts a piece out of the picture without bending it.
        const Vector2 share = (point - rect.Location()) / rect.Size();
        AddPoint(OnScreen(point), {share.X * image->MaxU(), 1 - share.Y * image->MaxV()},
                 {255, 255, 255, Share(CurrentAlpha())});
    }
    for (std::uint32_t i = 2; i < points.size(); ++i)
        indices_.insert(indices_.end(), {first, first + i - 1, first + i});
    AddItem(firstIndex, texture);
}

void EngineGraphics::AddVertices(const VertexBuffer& vertex, const auto& gather) {
    const auto* const buffer = dynamic_cast<const EngineVertexBuffer*>(&vertex);
    const auto image = image_.As<EngineImage>();
    if (buffer == nullptr) return;
    const EngineVertexBuffer::Gathered gathered = gather(*buffer);
    const auto first = static_cast<std::uint32_t>(overlay_.Points.size());
    const auto count = static_cast<std::uint32_t>(gathered.Vertices.size());
    const std::size_t firstIndex = indices_.size();
    // Lines go through DrawLine and so take the pen's width and the current colour, not the
    // picture. They are taken in pairs, and a last vertex without a partner is left out.
    if (gathered.Strokes == Engine::Strokes::Lines) {
        for (std::uint32_t i = 0; i + 1 < count; i += 2)
            DrawLine(Vector2(gathered.Vertices[i].Place), Vector2(gathered.Vertices[i + 1].Place));
        return;
    }
    for (const Engine::Vertex& one : gathered.Vertices)
        AddPoint(OnScreen(Vector2(one.Place)), one.Texture, {255, 255, 255, Share(CurrentAlpha())});
    const auto add = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        // The vertices count from 0, while the overlay already holds other points, hence the added
        // `first`.
        indices_.insert(indices_.end(), {first + a, first + b, first + c});
    };
    // Each vertex after the second makes a triangle with the two before it, so 5 vertices give 3.
    if (gathered.Strokes == Engine::Strokes::Strip)
        for (std::uint32_t i = 2; i < count; ++i) add(i - 2, i - 1, i);
    if (gathered.Strokes == Engine::Strokes::Triangles)
        for (std::uint32_t i = 0; i + 2 < count; i += 3) add(i, i + 1, i + 2);
    // Each group of four is split along the diagonal from its first to its third vertex, and an
    // incomplete group is left out.
    if (gathered.Strokes == Engine::Strokes::Quads)
        for (std::uint32_t i = 0; i + 3 < count; i += 4) add(i, i + 1, i + 2), add(i, i + 2, i + 3);
    // For a kind of strokes that none of the branches handles there are no new indices, and
    // AddItem returns at once.
    AddItem(firstIndex, image ? image->TextureWithMask() : nullptr);
}

void EngineGraphics::DrawVertex(const VertexBuffer& vertex) {
    AddVertices(vertex, [](const EngineVertexBuffer& buffer) { return buffer.Gather(); });
}

void EngineGraphics::DrawVertex(const VertexBuffer& vertex, std::span<const int> indices,
                                VertexTopology mode) {
    AddVertices(vertex, [&](const EngineVertexBuffer& buffer) { return buffer.Gather(indices, mode); });
}

void EngineGraphics::DrawVertexSequence(const VertexBuffer& vertex, VertexTopology mode) {
    AddVertices(vertex, [mode](const EngineVertexBuffer& buffer) { return buffer.GatherSequence(mode); });
}

// ---- Texts

GUI::RichText::RichTextLayer& EngineGraphics::Written(const Text& text, int width) {
    using namespace GUI::RichText;
    // The key contains everything that the layout below is built from. Anything new that changes
    // the look of a text must be added to it, or a layer made for another look would be reused.
    // Widths of 0 and less share the key 0.
    WrittenText& written =
        texts_[{text.Str(), CurrentFontSize(), CurrentFontStyle(), CurrentColor().RGBA, std::max(width, 0)}];
    // Measuring counts as use as well, so a text that is measured and then drawn is laid out once.
    written.IsUsed = true;
    if (!written.Layer) {
        // No width means no limit, and the huge number keeps the lines from wrapping.
        written.Layer = GUI::UIFactory::Current().CreateRichTextLayer(
            width > 0 ? static_cast<float>(width) : 1e9f, RichTextAlignment::taLEFT);
        written.Layer->SetString(MakeRef<AttributedString>(
            text, MakeRef<TextAttribute>(TextAttribute{.fontColor = CurrentColor(),
                                                       .fontSize = CurrentFontSize(),
                                                       .fontStyle = CurrentFontStyle()})));
    }
    return *written.Layer;
}

Geometry::Vector2 EngineGraphics::MeasureString(const Text& text, int width) {
    const auto& layer = Written(text, width);
    return {layer.ContentWidth(), layer.ContentHeight()};
}

void EngineGraphics::DrawString(const Text& text, const Vector2& pos, Anchor anchor) {
    auto& layer = Written(text, 0);
    const Vector2 corner = pos - Vector2(layer.ContentWidth(), layer.ContentHeight()) * PartBefore(anchor);
    // The layer receives this object and draws itself through its methods, so the present
    // transform, clip and alpha apply to it.
    layer.Render(*this, corner.X, corner.Y);
}

void EngineGraphics::DrawString(const Text& text, const RectangleF& region, ImageAnchor anchor) {
    // An infinite width cannot be converted to int, so it becomes 0, which Written takes as no
    // limit.
    auto& layer = Written(text, std::isfinite(region.Width) ? static_cast<int>(region.Width) : 0);
    const Vector2 room = region.Size() - Vector2(layer.ContentWidth(), layer.ContentHeight());
    // The anchor shares out the free room: with 60 free and a part of 0.5, the text starts 30
    // further in. The room is negative for a text that is too large, which then sticks out evenly
    // on both sides when centred.
    const Vector2 corner = region.Location() + room * PartBefore(anchor);
    layer.Render(*this, corner.X, corner.Y);
}

// Letters are drawn as a picture. Afterwards the picture of BeginImage is the present one again.
void EngineGraphics::DrawTextLayer(TextLayer& text, const Vector2& pos, Anchor anchor) {
    const Ref<GUI::Display::Image> former = std::exchange(image_, text.GetBuffer());
    DrawImage(pos, anchor);
    image_ = former;
}

void EngineGraphics::DrawTextLayer(TextLayer& text, const RectangleF& rect, ImageAnchor anchor) {
    text.GetBuffer();  // this finds its size
    const Vector2 room = rect.Size() - Vector2(text.Width(), text.Height());
    DrawTextLayer(text, rect.Location() + room * PartBefore(anchor), Anchor::NONE);
}

// ---- Shapes

void EngineGraphics::Fill(Points points) {
    // Makes the points go round clockwise, without the same point twice in a row.
    points.erase(std::unique(points.begin(), points.end()), points.end());
    while (points.size() > 1 && points.front() == points.back()) points.pop_back();
    if (points.size() < 3) return;
    // The sum is twice the signed area of the polygon. Below 0 the points go round the other way
    // and are reversed, since both CutIntoTriangles and the border need them clockwise.
    float area = 0;
    for (std::size_t i = 2; i < points.size(); ++i) area += Turn(points[0], points[i - 1], points[i]);
    if (area < 0) std::ranges::reverse(points);

    // The clear colour keeps red, green and blue, so the border fades without shifting towards
    // another colour.
    const Engine::Colour colour = Paint(), clear{colour.R, colour.G, colour.B, 0};
    // The solid points take the first `count` places and the border points the next, so point i
    // has its border twin at i + count. The points are on the screen already and must not go
    // through OnScreen again.
    const auto first = static_cast<std::uint32_t>(overlay_.Points.size());
    const auto count = static_cast<std::uint32_t>(points.size());
    const std::size_t firstIndex = indices_.size();
    for (const Vector2& point : points) AddPoint(point, {}, colour);
    CutIntoTriangles(points, first, indices_);
    // A border of one pixel fades out, which makes the edge smooth.
    const auto outwards = [&](std::size_t from) {
        // Gives the direction of length 1 that points away from the side. For a top side running
        // right, (1, 0) becomes (0, -1), which is upwards. The lower bound prevents a division by
        // zero.
        const Vector2 side = points[(from + 1) % count] - points[from % count];
        return Vector2(side.Y, -side.X) / std::max(side.Length(), 1e-3f);
    };
    for (std::uint32_t i = 0; i < count; ++i) {
        // The sum of both directions, divided by half its squared length, lies one pixel from both
        // sides. At a right angle (-1, -1) is divided by 1 and stays, and on a straight line (0,
        // -2) is divided by 2. The bound of 0.5 keeps sharp corners from shooting out further than
        // 2 pixels.
        const Vector2 both = outwards(i + count - 1) + outwards(i);
        AddPoint(points[i] + both / std::max(both.LengthSquared() / 2, 0.5f), {}, clear);
        const std::uint32_t next = (i + 1) % count;
        // Two triangles fill the strip between a side and its border. Of 4 points, the last side
        // uses 3, 7, 4 and 3, 4, 0.
        for (const std::uint32_t corner : {i, i + count, next + count, i, next + count, next})
            indices_.push_back(first + corner);
    }
    AddItem(firstIndex, nullptr);
}

void EngineGraphics::Stroke(const Points& points, bool isClosed) {
    // The points are on the screen already, but the pen size is not. The root of the determinant
    // gives one scale for both directions: 4 across and 1 down make 2. A pen of 3 then becomes 6
    // wide, with a solid half of 3 - 0.25 = 2.75.
    const float scale = std::sqrt(std::abs(place_.M11 * place_.M22 - place_.M12 * place_.M21));
    // The pixel that fades out is a part of the width.
    const float half = std::max(CurrentPenSize() * scale, 1.0f) / 2 - 0.25f;
    // A closed shape starts at 0, which pairs the first point with the last. An open one starts at
    // 1 and leaves that side out.
    for (std::size_t i = isClosed ? 0 : 1; i < points.size(); ++i) {
        const Vector2 &from = points[(i + points.size() - 1) % points.size()], &to = points[i];
        const float length = Vector2::Distance(from, to);
        // Skips points that coincide, before the division by the length. Written this way, the
        // test also skips a length that is not a number.
        if (!(length > 0)) continue;
        const Vector2 along = (to - from) * (half / length), aside(-along.Y, along.X);
        // Lines that belong to a closed shape are longer, so that they meet at the corners.
        const Vector2 more = isClosed ? along : Vector2();
        // Each side is filled as a rectangle of its own. For a line from (0, 0) to (10, 0) with a
        // half width of 0.5, it reaches from Y -0.5 to 0.5.
        Fill({from - aside - more, to - aside + more, to + aside + more, from + aside - more});
    }
}

EngineGraphics::Points EngineGraphics::ArcPoints(const RectangleF& rect, float startAngle,
                                                 float arcAngle) const {
    const Vector2 centre = rect.Center(), radius = rect.Size() / 2;
    arcAngle = std::clamp(arcAngle, -360.0f, 360.0f);
    // No step is wider than 7.5 degrees: an arc of 90 takes 12 steps and so 13 points. At least 2
    // steps are made, even for an angle of 0.
    const int steps = std::max(2, static_cast<int>(std::ceil(std::abs(arcAngle) / 7.5f)));
    Points points;
    for (int i = 0; i <= steps; ++i) {
        const double angle =
            CMath::AngleToRadian(startAngle + arcAngle * static_cast<float>(i) / static_cast<float>(steps));
        // As Y points down, the angles grow clockwise: 0 is at the right and 90 at the bottom.
        points.push_back(centre + radius * Vector2(static_cast<float>(Trigonometry::Cos(angle)),
                                                   static_cast<float>(Trigonometry::Sin(angle))));
    }
    return points;
}

EngineGraphics::Points EngineGraphics::RoundPoints(const RectangleF& rect, float rx, float ry) const {
    // Radii above half the side would make the corners overlap, so for a width of 10 an rx of 8
    // becomes 5.
    rx = std::clamp(rx, 0.0f, rect.Width / 2);
    ry = std::clamp(ry, 0.0f, rect.Height / 2);
    const float right = rect.Right() - 2 * rx, bottom = rect.Bottom() - 2 * ry;
    Points points;
    // The top left quarter runs from 180 to 270 degrees, and each next corner goes on where the
    // last one ended, so the outline is clockwise. Each corner here is the top left of a box of 2
    // rx by 2 ry around the arc's ellipse. With radii of 0 an arc shrinks to repeated points,
    // which Fill and Stroke pass over.
    float angle = 180;
    for (const Vector2& corner :
         {Vector2(rect.X, rect.Y), Vector2(right, rect.Y), Vector2(right, bottom), Vector2(rect.X, bottom)}) {
        std::ranges::copy(ArcPoints({corner.X, corner.Y, 2 * rx, 2 * ry}, angle, 90),
                          std::back_inserter(points));
        angle += 90;
    }
    return points;
}

void EngineGraphics::DrawLine(const Line2& line) {
    Stroke({OnScreen(line.P), OnScreen(line.Q)}, false);
}

void EngineGraphics::DrawRect(const RectangleF& rect) {
    DrawPolygon(CornersOf(rect));
}

void EngineGraphics::FillRect(const RectangleF& rect) {
    FillPolygon(CornersOf(rect));
}

void EngineGraphics::DrawRoundRect(const RectangleF& rect, float rx, float ry) {
    DrawPolygon(RoundPoints(rect, rx, ry));
}

void EngineGraphics::FillRoundRect(const RectangleF& rect, float rx, float ry) {
    FillPolygon(RoundPoints(rect, rx, ry));
}

void EngineGraphics::DrawArc(const RectangleF& rect, float startAngle, float arcAngle) {
    Points points = ArcPoints(rect, startAngle, arcAngle);
    // Stroke works in screen coordinates, so the points are placed before it is called.
    for (Vector2& point : points) point = OnScreen(point);
    Stroke(points, false);
}

void EngineGraphics::FillArc(const RectangleF& rect, float startAngle, float arcAngle) {
    Points points = ArcPoints(rect, startAngle, arcAngle);
    // A part of the ellipse is closed through the centre, like a slice of a pie. A full one has to
    // do without that point, which would draw a notch into its outline.
    if (std::abs(arcAngle) < 360) points.push_back(rect.Center());
    FillPolygon(points);
}

void EngineGraphics::FillRect4Color(const RectangleF& rect, std::span<const std::uint32_t> rgba) {
    // One colour is needed for each corner, clockwise from the top left, and further ones are
    // ignored.
    if (rgba.size() < 4) throw ArgumentException();
    const auto first = static_cast<std::uint32_t>(overlay_.Points.size());
    const std::size_t firstIndex = indices_.size();
    const auto corners = CornersOf(rect);
    for (std::size_t i = 0; i < 4; ++i) {
        const GUI::Display::Color color(rgba[i]);
        AddPoint(OnScreen(corners[i]), {},
                 {color.R8(), color.G8(), color.B8(), Share(color.A() * CurrentAlpha())});
    }
    for (const std::uint32_t next : {0, 1, 2, 0, 2, 3}) indices_.push_back(first + next);
    AddItem(firstIndex, nullptr);
}

void EngineGraphics::DrawPolygon(std::span<const Vector2> points) {
    // Placing the points first lets the pen keep an even width under uneven scaling, since Stroke
    // measures on the screen.
    Points onScreen;
    for (const Vector2& point : points) onScreen.push_back(OnScreen(point));
    Stroke(onScreen, true);
}

void EngineGraphics::FillPolygon(std::span<const Vector2> points) {
    Points onScreen;
    for (const Vector2& point : points) onScreen.push_back(OnScreen(point));
    // Fill adds its border of one pixel in screen coordinates, so the smooth edge is equally wide
    // at every scale.
    Fill(std::move(onScreen));
}

}  // namespace Varnis::Engine3D::Canvas
