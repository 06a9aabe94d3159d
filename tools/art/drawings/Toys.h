#pragma once

#include <string>
#include <string_view>

#include "tools/art/Palette.h"
#include "tools/art/Place.h"

namespace Art {

// Draws shapes as toys cut from thick wood. In a drawing, a path, circle, ellipse, rectangle or use that says
// toy="Sun" is painted lighter above, has an outline in Ink, and below it a dark edge that is 8 units high;
// toy="Sun 5" makes that 5 units. Stretching a toy stretches its outline, so turn and move it, but draw it in
// its size. For a drawing that is enlarged, the outermost element can tell the width of all outlines:
// data-outline="2".
//
// Returns the text of a drawing without toys as it is. Raises FormatException with `place` for a colour that
// does not have three shades.
std::string CutToys(std::string_view drawing, const Palette& palette, const Place& place);

}  // namespace Art
