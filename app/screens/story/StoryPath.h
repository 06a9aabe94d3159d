#pragma once

#include <utility>
#include <vector>

#include "framework/uikit/Basics.h"

namespace Quen {

// A way that winds through all of its corners. Places on it are counted by corners: 1.5 lies halfway from the
// second to the third.
class StoryPath {
public:
    StoryPath() = default;
    explicit StoryPath(std::vector<Kui::Vector2> corners) : corners_(std::move(corners)) {}

    // Of a path without corners, the upper left one of the map.
    Kui::Vector2 At(float place) const;
    // In units.
    float Length(float from, float to) const;

private:
    // The first and the last one stand for those before and behind them.
    const Kui::Vector2& Corner(int index) const;

    std::vector<Kui::Vector2> corners_;
};

}  // namespace Quen
