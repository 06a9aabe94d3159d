#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// The windows of the game: "ui/hudpackage.ab" and so on, and the texts of both languages in "ui/lang". Lists
// the pictures that design tables name and nobody has drawn yet.
Maker UiBundles();

}  // namespace Art
