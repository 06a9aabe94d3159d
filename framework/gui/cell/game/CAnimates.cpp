/*
 * Places the parts of a sprite's frames and draws them, either through Graphics or into a
 * VertexBuffer. The constructor joins each part with the size of its clip and decides whether the
 * sprite is complex, that is, scaled or rotated anywhere. render and addVertex both go through
 * ForEachPlaced, which uses that decision to choose between plain offsets and transforms, and
 * passes each part with its position to a callback.
 */
#include "framework/gui/cell/game/CAnimates.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "base/geometry/numbers/Numbers.h"
#include "framework/core/util/NumberText.h"

namespace Varnis::GUI::Cell::Game {

using Display::Trans;

namespace {

// After a quarter turn a clip of 30 x 10 covers 10 x 30.
bool ExchangesSides(Trans trans) {
    return trans == Trans::TRANS_ROT90 || trans == Trans::TRANS_ROT270 ||
           trans == Trans::TRANS_MIRROR_ROT90 || trans == Trans::TRANS_MIRROR_ROT270;
}

// The number behind "Scale=" in the lines of the editor.
std::optional<float> ScaleIn(std::string_view lines) {
    // For "Scale=2\n" the key starts at 0 and the line break is at 7, so 7 - 0 - 6 = 1 character
    // is parsed. Without the key there is no value, which is no error.
    constexpr std::string_view key = "Scale=";
    const std::size_t start = lines.find(key);
    if (start == std::string_view::npos) return {};
    const std::size_t end = lines.rfind('\n');
    if (end == std::string_view::npos || end < start) throw FormatException("A scale without an end.");
    return ParseNumber<float>(lines.substr(start + key.size(), end - start - key.size()));
}

// Graphics and VertexBuffer have different names for these operations.
void Push(Display::Graphics& g) {
    g.PushTransform();
}
void Pop(Display::Graphics& g) {
    g.PopTransform();
}
void Move(Display::Graphics& g, float x, float y) {
    g.Translate(x, y);
}
void Turn(Display::Graphics& g, float angle, float scaleX, float scaleY) {
    g.Rotate(angle);
    g.Scale(scaleX, scaleY);
}
void Push(Display::VertexBuffer& v) {
    v.pushTransform();
}
void Pop(Display::VertexBuffer& v) {
    v.popTransform();
}
void Move(Display::VertexBuffer& v, float x, float y) {
    v.translate(x, y);
}
void Turn(Display::VertexBuffer& v, float angle, float scaleX, float scaleY) {
    v.rotate(angle);
    v.scale(scaleX, scaleY);
}

}  // namespace

CAnimates::CAnimates(const SpriteSet& set, Ref<CPJAtlas> tiles)
    : CGroup(set.PartFrames), tiles_(std::move(tiles)) {
    for (const SpriteSet::Part& from : set.Parts) {
        const auto& clip = tiles_->Clip(from.TileID);
        auto w = static_cast<float>(clip.W), h = static_cast<float>(clip.H);
        if (ExchangesSides(from.TileTrans)) std::swap(w, h);
        // Takes the size after a quarter turn, but before any scale or free rotation.
        fixArea(from.X, from.Y, from.X + w, from.Y + h);
        // A single such part sends the whole sprite through the slower path with transforms.
        isComplex_ |= from.ScaleX != 1 || from.ScaleY != 1 || from.Rotate != 0;
        parts_.push_back({from.TileID, from.TileTrans, from.X, from.Y, w, h, from.Alpha, from.Rotate,
                          from.ScaleX, from.ScaleY});
    }
    if (const auto scale = ScaleIn(set.AppendData)) {
        scale_ = *scale;
        isComplex_ = true;
    }
}

// Covers scale_, but not the rotation or scale of single parts. With scale_ 0.5, a part at X 10
// with W 20 ends at 20. A frame without parts returns the start values, in which X1 is greater
// than X2.
CCD CAnimates::getFrameBounds(int frame) const {
    constexpr float most = std::numeric_limits<float>::max();
    CCD bounds{.X1 = most, .Y1 = most, .X2 = -most, .Y2 = -most};
    for (const std::int16_t member : Frame(frame)) {
        const Part& part = At(parts_, member);
        bounds.X1 = std::min(bounds.X1, part.X);
        bounds.Y1 = std::min(bounds.Y1, part.Y);
        bounds.X2 = std::max(bounds.X2, part.X + part.W * scale_);
        bounds.Y2 = std::max(bounds.Y2, part.Y + part.H * scale_);
    }
    return bounds;
}

template <class Target, class Draw>
void CAnimates::ForEachPlaced(Target& target, int frame, float dx, float dy, const Draw& draw) const {
    const std::vector<std::int16_t>& members = Frame(frame);
    // Complex sprites get the offset by transform, because their parts are then drawn around a
    // local origin. Simple ones add it to the coordinates and leave the transform alone.
    if (isComplex_) Move(target, dx, dy);
    // Backwards, so the first part of a frame is drawn last and lies on top.
    for (auto member = members.rbegin(); member != members.rend(); ++member) {
        const Part& part = At(parts_, *member);
        if (!isComplex_) {
            draw(part, part.X + dx, part.Y + dy);
            continue;
        }
        // Turns and scales the part about its middle.
        const float hw = part.W * 0.5f - part.W * (1 - scale_), hh = part.H * 0.5f - part.H * (1 - scale_);
        // Keeps the turn and scale of one part from reaching the next.
        Push(target);
        Move(target, hw + part.X, hh + part.Y);
        Turn(target, part.Rotate, part.ScaleX * scale_, part.ScaleY * scale_);
        draw(part, -hw, -hh);
        Pop(target);
    }
    // Takes back the first Move. This works because each Push above has its Pop.
    if (isComplex_) Move(target, -dx, -dy);
}

void CAnimates::render(Display::Graphics& g, int frame, float dx, float dy) const {
    ForEachPlaced(g, frame, dx, dy, [&](const Part& part, float x, float y) {
        // Restored after drawing, so the opacity of a part affects neither the next part nor the
        // caller.
        const float alpha = g.CurrentAlpha();
        g.AddAlpha(part.Alpha);
        tiles_->render(g, part.TileID, x, y, part.Flip);
        g.SetAlpha(alpha);
    });
}

void CAnimates::addVertex(Display::VertexBuffer& vertex, int frame, float dx, float dy) const {
    ForEachPlaced(vertex, frame, dx, dy, [&](const Part& part, float x, float y) {
        // Vertices carry their opacity in their colour. 0.5 gives 127.5 and thus 127; values above
        // 1 are capped at 255.
        const int alpha = TruncateTo<int>(std::min(part.Alpha * 255, 255.0f));
        tiles_->addVertex(vertex, part.TileID, x, y, part.Flip, Display::Color::toRGBA(0xFFFFFFu, alpha));
    });
}

}  // namespace Varnis::GUI::Cell::Game
