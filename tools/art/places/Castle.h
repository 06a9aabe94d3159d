#pragma once

#include "tools/art/course/Props.h"

namespace Art {

// Buildings for the background. Their triangles are coarse, since nobody comes near.

// A tower of 10 m with a smaller one and a slide.
void AddCastle(Props& props, const Stand& place);
// The gate to the races, 6 m wide.
void AddGate(Props& props, const Stand& place);

}  // namespace Art
