#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "platform/fonts/Letter.h"

namespace Fonts {

// The letters from `Begin` up to, but without, `End`. Blanks and the line end at its end do not count for its
// width.
struct Line {
    std::size_t Begin;
    std::size_t End;
    float Width;
};

// Cuts letters into lines, which replace those in `lines`. Chinese may be cut between any two characters, but
// no closing mark begins a line and no opening one ends it. Words stay whole, and are cut only where one is
// wider than a line. There is always a line, and a line end begins another, as a caret would stand. Takes
// time that grows with the letters only.
void BreakLines(std::span<const Letter> letters, float width, std::vector<Line>& lines);

}  // namespace Fonts
