#include "framework/gui/cell/game/CSpriteMeta.h"

#include <algorithm>

namespace Varnis::GUI::Cell::Game {

CSpriteMeta::CSpriteMeta(Ref<SpriteSet> data, const Ref<CPJAtlas>& tiles)
    : data_(std::move(data)), animates_(*data_, tiles), collides_(*data_) {}

int CSpriteMeta::getAnimateIndex(std::string_view name) const {
    int index = getAnimateCount() - 1;
    while (index >= 0 && getAnimateName(index) != name) --index;
    return index;
}

int CSpriteMeta::getAvaliableTileID() const {
    for (const auto& animation : data_->Animations)
        for (const auto& frame : animation.Frames) {
            const int members = static_cast<int>(animates_.Frame(frame.Animate).size());
            for (int sub = 0; sub < members; ++sub) {
                const int tile = animates_.getPart(frame.Animate, sub).TileID;
                if (!Atlas()->IsNullTile(tile)) return tile;
            }
        }
    return 0;
}

int CSpriteMeta::CollisionFrame(int anim, int frame, CDRole type) const {
    const SpriteSet::Frame& one = FrameAt(anim, frame);
    switch (type) {
        case CDRole::CD_TYPE_MAP:
            return one.CDMap;
        case CDRole::CD_TYPE_ATK:
            return one.CDAtk;
        case CDRole::CD_TYPE_DEF:
            return one.CDDef;
        case CDRole::CD_TYPE_EXT:
            return one.CDExt;
    }
    throw ArgumentException();
}

int CSpriteMeta::getFrameCDCount(int anim, int frame, CDRole type) const {
    return static_cast<int>(collides_.Frame(CollisionFrame(anim, frame, type)).size());
}

const CCD& CSpriteMeta::getFrameCD(int anim, int frame, CDRole type, int sub) const {
    return collides_.getFrameCD(CollisionFrame(anim, frame, type), sub);
}

std::optional<CCD> CSpriteMeta::getVisibleBounds(int anim) const {
    if (anim >= getAnimateCount()) return {};
    // The bounds of a frame without parts.
    constexpr float most = std::numeric_limits<float>::max();
    CCD all{.X1 = most, .Y1 = most, .X2 = -most, .Y2 = -most};
    for (const auto& frame : At(data_->Animations, anim).Frames) {
        const CCD one = animates_.getFrameBounds(frame.Animate);
        all.X1 = std::min(all.X1, one.X1);
        all.Y1 = std::min(all.Y1, one.Y1);
        all.X2 = std::max(all.X2, one.X2);
        all.Y2 = std::max(all.Y2, one.Y2);
    }
    return all;
}

std::optional<CCD> CSpriteMeta::getVisibleBounds(int anim, int frame) const {
    if (!HasFrame(anim, frame)) return {};
    return animates_.getFrameBounds(FrameAt(anim, frame).Animate);
}

void CSpriteMeta::render(Display::Graphics& g, int anim, int frame, float dx, float dy) const {
    if (!HasFrame(anim, frame)) return;
    const SpriteSet::Frame& one = FrameAt(anim, frame);
    const float alpha = g.CurrentAlpha();
    g.AddAlpha(one.Alpha);
    animates_.render(g, one.Animate, dx, dy);
    g.SetAlpha(alpha);
}

void CSpriteMeta::addVertex(Display::VertexBuffer& v, int anim, int frame, float dx, float dy) const {
    if (HasFrame(anim, frame)) animates_.addVertex(v, FrameAt(anim, frame).Animate, dx, dy);
}

}  // namespace Varnis::GUI::Cell::Game
