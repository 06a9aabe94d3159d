#pragma once

#include <optional>

#include "framework/gui/cell/game/CAnimates.h"

namespace Varnis::GUI::Cell::Game {

// A sprite that can be drawn: animations of frames. CPJResource makes it; CSpriteController plays it.
class CSpriteMeta {
public:
    CSpriteMeta(Ref<SpriteSet> data, const Ref<CPJAtlas>& tiles);

    const Ref<SpriteSet>& Data() const noexcept { return data_; }
    const Ref<CPJAtlas>& Atlas() const noexcept { return animates_.getTiles(); }
    const CAnimates& Animates() const noexcept { return animates_; }
    const CCollides& Collides() const noexcept { return collides_; }

    int getAnimateCount() const noexcept { return static_cast<int>(data_->Animations.size()); }
    int getFrameCount(int anim) const { return static_cast<int>(At(data_->Animations, anim).Frames.size()); }
    const std::string& getAnimateName(int anim) const { return At(data_->Animations, anim).Name; }
    // The last animation with this name, or -1.
    int getAnimateIndex(std::string_view name) const;
    // How long a frame is shown, in milliseconds. 0 means until the next update.
    int FrameMS() const noexcept { return data_->FPS > 0 ? 1000 / data_->FPS : 0; }

    // The first clip in the frames that has a picture; 0 if there is none.
    int getAvaliableTileID() const;

    // ---- Collision shapes and bounds

    enum class CDRole : std::uint8_t { CD_TYPE_MAP, CD_TYPE_ATK, CD_TYPE_DEF, CD_TYPE_EXT };
    int getFrameCDCount(int anim, int frame, CDRole type) const;
    const CCD& getFrameCD(int anim, int frame, CDRole type, int sub) const;

    // The bounds of all parts, of those in an animation, or of those in a frame. Nothing if the animation or
    // the frame does not exist.
    CCD getVisibleBounds() const { return animates_.getAllBounds(); }
    std::optional<CCD> getVisibleBounds(int anim) const;
    std::optional<CCD> getVisibleBounds(int anim, int frame) const;
    CCD getCDBounds() const { return collides_.getAllBounds(); }

    // Draw a frame with its origin at (dx, dy). A frame that does not exist draws nothing. addVertex ignores
    // the alpha of the frame.
    void render(Display::Graphics& g, int anim, int frame, float dx, float dy) const;
    void addVertex(Display::VertexBuffer& v, int anim, int frame, float dx, float dy) const;

private:
    const SpriteSet::Frame& FrameAt(int anim, int frame) const {
        return At(At(data_->Animations, anim).Frames, frame);
    }
    bool HasFrame(int anim, int frame) const {
        return anim < getAnimateCount() && frame < getFrameCount(anim);
    }
    int CollisionFrame(int anim, int frame, CDRole type) const;

    Ref<SpriteSet> data_;
    CAnimates animates_;
    CCollides collides_;
};

// One frame of a sprite.
struct TSpriteMetaAnimateFrame {
    Ref<CSpriteMeta> sprite;
    int anim = 0;
    int frame = 0;
};

}  // namespace Varnis::GUI::Cell::Game
