#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "platform/fonts/Letter.h"

namespace Fonts {

// The letters from `Begin` up to, but without, `End`. The width does not include blanks and the line end
// behind the last visible letter.
struct Line {
    std::size_t Begin;
    std::size_t End;
    float Width;
};

// Cuts letters into lines, which replace those in `lines`. Chinese may be cut between any two characters, but
// no closing mark begins a line and no opening one ends it. Words stay whole, unless one is wider than a
// line. There is always at least one line, and a line end at the end of the text begins another, where a
// caret could stand. The time grows in proportion to the number of letters.
void BreakLines(std::span<const Letter> letters, float width, std::vector<Line>& lines);

}  // namespace Fonts
