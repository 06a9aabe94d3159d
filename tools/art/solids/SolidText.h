#pragma once

#include <string_view>

#include "tools/art/SourceFile.h"
#include "tools/art/solids/Shape.h"

namespace Art {

// Reads a solid, and adds it to the last skin of a shape. The words after its kind are:
//
//     ball   place, three radii, turn if any
//     limb   place and radius of one end, then of the other
//     ring   place, radius, radius of its rod, axis
//     disc   place, radius, half its height, how round its edge is, axis
//     box    place, half its size, how round its edges are, turn if any
void ReadSolid(std::string_view kind, Words& words, Shape& shape);

}  // namespace Art
