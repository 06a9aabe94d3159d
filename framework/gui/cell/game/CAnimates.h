#pragma once

#include "framework/gui/cell/CPJAtlas.h"
#include "framework/gui/cell/game/CGroup.h"

namespace Varnis::GUI::Cell::Game {

// Pictures that make up a sprite.
class CAnimates : public CGroup {
public:
    struct Part {
        int TileID = 0;
        Display::Trans Flip = Display::Trans::TRANS_NONE;
        float X = 0, Y = 0;
        float W = 0, H = 0;  // as it is drawn: turned
        float Alpha = 1;
        float Rotate = 0;
        float ScaleX = 1, ScaleY = 1;
    };

    CAnimates(const SpriteSet& set, Ref<CPJAtlas> tiles);

    const Ref<CPJAtlas>& getTiles() const noexcept { return tiles_; }
    const Part& getPart(int frame, int sub) const { return At(parts_, At(Frame(frame), sub)); }
    // Around what a frame draws. Without anything in it, the first point is the largest and the second the
    // smallest that there are.
    CCD getFrameBounds(int frame) const;

    // Draws it with its origin there: the first member topmost.
    void render(Display::Graphics& g, int frame, float dx, float dy) const;
    // The same as vertices, for an atlas that is one picture.
    void addVertex(Display::VertexBuffer& vertex, int frame, float dx, float dy) const;

private:
    // Calls draw(part, x, y) for each part, with the target moved and turned as need be.
    template <class Target, class Draw>
    void ForEachPlaced(Target& target, int frame, float dx, float dy, const Draw& draw) const;

    Ref<CPJAtlas> tiles_;
    std::vector<Part> parts_;
    bool isComplex_ = false;  // some parts are turned or scaled
    float scale_ = 1;
};

}  // namespace Varnis::GUI::Cell::Game
