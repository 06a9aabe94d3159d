#include "framework/gui/cell/game/CGroup.h"

#include <algorithm>
#include <cmath>

namespace Varnis::GUI::Cell::Game {

CCD CCD::CreateCDRect(int mask, float x, float y, float w, float h) {
    return {CDType::CD_TYPE_RECT, mask, x, y, x + w, y + h};
}

CCD CCD::CreateCDRect_2Point(int mask, float sx, float sy, float dx, float dy) {
    return {CDType::CD_TYPE_RECT, mask, std::min(sx, dx), std::min(sy, dy), std::max(sx, dx),
            std::max(sy, dy)};
}

CCD CCD::CreateCDLine(int mask, float px, float py, float qx, float qy) {
    return {CDType::CD_TYPE_LINE, mask, px, py, qx, qy};
}

void CGroup::fixArea(float left, float top, float right, float bottom) {
    if (left < left_) left_ = std::trunc(left);
    if (top < top_) top_ = std::trunc(top);
    if (right > right_) right_ = std::trunc(right);
    if (bottom > bottom_) bottom_ = std::trunc(bottom);
}

bool CGroup::touchArea(const CGroup& c1, float x1, float y1, const CGroup& c2, float x2, float y2) {
    return c1.left_ + x1 <= c2.right_ + x2 && c2.left_ + x2 <= c1.right_ + x1 &&
           c1.top_ + y1 <= c2.bottom_ + y2 && c2.top_ + y2 <= c1.bottom_ + y1;
}

CCollides::CCollides(const SpriteSet& set) : CGroup(set.BlockFrames) {
    for (const SpriteSet::Block& block : set.Blocks) {
        const CCD shape = CCD::CreateCDRect(block.Mask, block.X1, block.Y1, block.W, block.H);
        fixArea(shape.X1, shape.Y1, shape.X2, shape.Y2);
        shapes_.push_back(shape);
    }
}

}  // namespace Varnis::GUI::Cell::Game
