#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// The windows of the game: "ui/hudpackage.ab" and so on, and the texts of both languages in "ui/lang".
// Pictures that design tables name and nobody has drawn yet show their names.
Maker UiBundles();

}  // namespace Art
