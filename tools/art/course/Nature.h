#pragma once

#include "tools/art/course/Props.h"

namespace Art {

// What grows and flies around courses and other places.

// Three kinds, by chance of the number. Its root is at 0.
Shape Tree(const Props& props, int number);
Shape SnowyFir(const Props& props);
// An island of 13 m around 0, which is the level of the water.
Shape Hill(const Props& props, bool hasSnow = false);
// Solids like all else, with a flat bottom.
Shape WideCloud(const Props& props);
Shape HighCloud(const Props& props);

// The sea to the horizon. `place` is a point on it; `shores` tells what stands in it: the middle of each
// thing and half its size, below 0 in the first number for round ones.
void AddWater(Props& props, GameObject& parent, const Vector3& place, std::vector<Vector4> shores,
              std::string_view colour = "Water", std::string_view foam = "Foam");

}  // namespace Art
