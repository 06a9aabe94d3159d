#pragma once

#include "framework/uikit/Basics.h"

namespace Kui {

// Leads points of one node to their places in another node: turned, stretched and moved.
struct Affine {
    Vector2 Right{1, 0};  // where one unit to the right leads
    Vector2 Down{0, 1};
    Vector2 Origin;

    constexpr Vector2 operator()(const Vector2& point) const {
        return Right * point.X + Down * point.Y + Origin;
    }
    // Returns the smallest rectangle around the four corners.
    Rectangle operator()(const Rectangle& area) const;
    // Applies `inner` first.
    constexpr Affine operator*(const Affine& inner) const {
        return {Right * inner.Right.X + Down * inner.Right.Y, Right * inner.Down.X + Down * inner.Down.Y,
                (*this)(inner.Origin)};
    }
    // If the area was squeezed to nothing, every point leads far away, so that no finger hits it.
    Affine Inverse() const;

    // How many times as long lengths become. 0 if they do not all grow alike, or if something is turned.
    constexpr float EvenScale() const {
        return Right.Y == 0 && Down.X == 0 && Right.X == Down.Y && Right.X > 0 ? Right.X : 0;
    }
};

}  // namespace Kui
