#pragma once

#include "tools/art/course/Props.h"

namespace Art {

// Trees, islands, clouds and the sea, for courses and other places.

// One of three kinds of tree; `number` decides which. Its foot is at 0.
Shape Tree(const Props& props, int number);
Shape SnowyFir(const Props& props);
// An island some 13 m in radius. The water is at height 0.
Shape Hill(const Props& props, bool hasSnow = false);
// Clouds with a flat bottom.
Shape WideCloud(const Props& props);
Shape HighCloud(const Props& props);

// A small round cloud, 1 m in radius, of which larger ones are heaped up.
Shape Puff(const Props& props);

// The sea to the horizon. `place` is a point on it. `shores` lists what stands in the water: X and Z of its
// middle, then half its size along X and Z. For round things, half the size along X is negative.
void AddWater(Props& props, GameObject& parent, const Vector3& place, std::vector<Vector4> shores,
              std::string_view colour = "Water", std::string_view foam = "Foam");

}  // namespace Art
