#pragma once

#include "framework/uikit/Basics.h"

namespace Kui {

// Where points of one node lie in another: turned, stretched and moved.
struct Affine {
    Vector2 Right{1, 0};  // where one unit to the right leads
    Vector2 Down{0, 1};
    Vector2 Origin;

    constexpr Vector2 operator()(const Vector2& point) const {
        return Right * point.X + Down * point.Y + Origin;
    }
    // The rectangle around the four corners.
    Rectangle operator()(const Rectangle& area) const;
    // `inner` acts first.
    constexpr Affine operator*(const Affine& inner) const {
        return {Right * inner.Right.X + Down * inner.Right.Y, Right * inner.Down.X + Down * inner.Down.Y,
                (*this)(inner.Origin)};
    }
    // What was squeezed to nothing leads to a point far away, so that no finger hits it.
    Affine Inverse() const;

    // How many times as long lengths become, when all grow alike and nothing is turned; 0 otherwise.
    constexpr float EvenScale() const {
        return Right.Y == 0 && Down.X == 0 && Right.X == Down.Y && Right.X > 0 ? Right.X : 0;
    }
};

}  // namespace Kui
