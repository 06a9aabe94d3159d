#pragma once

#include "tools/art/course/Props.h"

namespace Art {

// What people build. Nobody comes near: the triangles are coarse.

// A tower of 10 m with a smaller one and a slide.
void AddCastle(Props& props, const Stand& place);
// The way to the races, 6 m wide.
void AddGate(Props& props, const Stand& place);

}  // namespace Art
