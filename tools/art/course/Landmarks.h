#pragma once

#include <string_view>

#include "tools/art/course/Props.h"
#include "tools/art/course/Scene.h"
#include "tools/art/course/Site.h"

namespace Art {

// Whether there is one of that name.
bool IsLandmark(std::string_view name);
void AddLandmarks(Props& props, GameObject& land, const Site& site, const Scene& scene);

// Goals have the colours of those who defend them: theirs is the number of the goal.
constexpr std::string_view GoalColour(int number) {
    return number == 1 ? "Coral" : "Sky";
}

// A mill without sails, on 0. Its axle leads towards -Z, as high and as long as that.
Shape MillHouse(const Props& props, float axleHeight, float axleLength);

}  // namespace Art
