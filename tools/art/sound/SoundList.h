#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// Writes down which sounds courses have, with the variants of each: "eat: eat_1 eat_2". It refuses a sound
// that nothing plays, and a name behind which there is none, wherever that stands: in the design tables, in
// data/view or in art/obstacles.
Maker SoundList();

}  // namespace Art
