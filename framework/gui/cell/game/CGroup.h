#pragma once

#include <cstdint>
#include <vector>

#include "framework/gui/cell/CellSets.h"

namespace Varnis::GUI::Cell::Game {

// A shape for collisions: a rectangle from its first to its second point, or a line between them.
struct CCD {
    enum class CDType : std::uint8_t { CD_TYPE_RECT = 1, CD_TYPE_LINE, CD_TYPE_POINT };

    CDType Type = CDType::CD_TYPE_RECT;
    int Mask = 0;
    float X1 = 0, Y1 = 0, X2 = 0, Y2 = 0;

    constexpr float Width() const { return X2 - X1; }
    // One more than the distance from Y1 to Y2.
    constexpr float Height() const { return Y2 - Y1 + 1; }
    constexpr float MedianX() const { return X1 + Width() / 2; }
    constexpr float MedianY() const { return Y1 + Height() / 2; }

    static CCD CreateCDRect(int mask, float x, float y, float w, float h);
    // From any two opposite corners.
    static CCD CreateCDRect_2Point(int mask, float sx, float sy, float dx, float dy);
    static CCD CreateCDLine(int mask, float px, float py, float qx, float qy);

    bool operator==(const CCD&) const = default;
};

// Frames, each of which is a list of members, and a rectangle around all members.
class CGroup {
public:
    explicit CGroup(std::vector<std::vector<std::int16_t>> frames) : frames_(std::move(frames)) {}

    int getCount() const noexcept { return static_cast<int>(frames_.size()); }
    const std::vector<std::int16_t>& Frame(int index) const { return At(frames_, index); }

    // Extends the rectangle to this area, with coordinates cut to whole numbers.
    void fixArea(float left, float top, float right, float bottom);
    CCD getAllBounds() const { return CCD::CreateCDRect_2Point(0, left_, top_, right_, bottom_); }
    // Whether the rectangles of two groups touch if the groups stand at (x1, y1) and (x2, y2). Common edges
    // count.
    static bool touchArea(const CGroup& c1, float x1, float y1, const CGroup& c2, float x2, float y2);

private:
    std::vector<std::vector<std::int16_t>> frames_;
    float left_ = 0, top_ = 0, right_ = 1, bottom_ = 1;
};

// The collision shapes of a sprite.
class CCollides : public CGroup {
public:
    explicit CCollides(const SpriteSet& set);

    const CCD& getFrameCD(int frame, int sub) const { return At(shapes_, At(Frame(frame), sub)); }

private:
    std::vector<CCD> shapes_;
};

}  // namespace Varnis::GUI::Cell::Game
