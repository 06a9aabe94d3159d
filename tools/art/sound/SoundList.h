#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// Lists the sounds of courses with the variants of each: "eat: eat_1 eat_2". Refuses sounds that nothing
// plays, and names of missing sounds in the design tables, in data/view and in art/obstacles.
Maker SoundList();

}  // namespace Art
