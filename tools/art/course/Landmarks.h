#pragma once

#include <string_view>

#include "tools/art/course/Props.h"
#include "tools/art/course/Scene.h"
#include "tools/art/course/Site.h"

namespace Art {

// Whether there is a landmark of that name.
bool IsLandmark(std::string_view name);
void AddLandmarks(Props& props, GameObject& land, const Site& site, const Scene& scene);

// The number of a goal is that of the team that scores there, from 1.
constexpr std::string_view GoalColour(int number) {
    return number == 1 ? "Coral" : "Sky";
}

// A mill without sails, with its foot at 0. Its axle leads towards -Z. Both measures are in metres.
Shape MillHouse(const Props& props, float axleHeight, float axleLength);

}  // namespace Art
