#pragma once

#include <utility>
#include <vector>

#include "framework/uikit/Basics.h"

namespace Quen {

// A curved path through all of its corners. A place on it is a number: 1.5 is halfway between the second and
// the third corner.
class StoryPath {
public:
    StoryPath() = default;
    explicit StoryPath(std::vector<Kui::Vector2> corners) : corners_(std::move(corners)) {}

    // The point at a place. (0, 0) when the path has no corners.
    Kui::Vector2 At(float place) const;
    // The length between two places, in units.
    float Length(float from, float to) const;

private:
    // An index outside the path gives the first or the last corner.
    const Kui::Vector2& Corner(int index) const;

    std::vector<Kui::Vector2> corners_;
};

}  // namespace Quen
