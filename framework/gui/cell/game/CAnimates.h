#pragma once

#include "framework/gui/cell/CPJAtlas.h"
#include "framework/gui/cell/game/CGroup.h"

namespace Varnis::GUI::Cell::Game {

// The pictures that make up a sprite.
class CAnimates : public CGroup {
public:
    struct Part {
        int TileID = 0;
        Display::Trans Flip = Display::Trans::TRANS_NONE;
        float X = 0, Y = 0;
        float W = 0, H = 0;  // the size after turning it by Flip
        float Alpha = 1;
        float Rotate = 0;
        float ScaleX = 1, ScaleY = 1;
    };

    CAnimates(const SpriteSet& set, Ref<CPJAtlas> tiles);

    const Ref<CPJAtlas>& getTiles() const noexcept { return tiles_; }
    const Part& getPart(int frame, int sub) const { return At(parts_, At(Frame(frame), sub)); }
    // The size of a part in the sprite, which may be scaled as a whole.
    float getFrameW(int frame, int sub) const { return getPart(frame, sub).W * scale_; }
    float getFrameH(int frame, int sub) const { return getPart(frame, sub).H * scale_; }
    // The bounds of all parts of a frame, as if none of them were turned or scaled by itself. For an empty
    // frame, X1 and Y1 are the largest possible number, X2 and Y2 the smallest.
    CCD getFrameBounds(int frame) const;

    // Draws a frame with its origin at (dx, dy). The first member of the frame is on top.
    void render(Display::Graphics& g, int frame, float dx, float dy) const;
    // The same as vertices, for an atlas with a single picture.
    void addVertex(Display::VertexBuffer& vertex, int frame, float dx, float dy) const;

private:
    // Calls draw(part, x, y) for each part, after moving, turning and scaling the target as the part needs
    // it.
    template <class Target, class Draw>
    void ForEachPlaced(Target& target, int frame, float dx, float dy, const Draw& draw) const;

    Ref<CPJAtlas> tiles_;
    std::vector<Part> parts_;
    bool isComplex_ = false;  // some parts are turned or scaled
    float scale_ = 1;
};

}  // namespace Varnis::GUI::Cell::Game
