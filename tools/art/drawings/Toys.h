#pragma once

#include <string>
#include <string_view>

#include "tools/art/Palette.h"
#include "tools/art/Place.h"

namespace Art {

// Shapes as toys cut from thick wood. In a drawing, a path, circle, ellipse, rectangle or use that says
// toy="Sun" is painted light above, has an outline in Ink and a dark edge of 8 below; toy="Sun 5" says how
// high that is. Stretching a toy stretches its outline, so turn and move it, but draw it in its size, or let
// the outermost element say data-outline="2" for a drawing that is enlarged.
//
// The text of a drawing without toys comes back as it is. FormatException with the place for a colour that
// has no three shades.
std::string CutToys(std::string_view drawing, const Palette& palette, const Place& place);

}  // namespace Art
