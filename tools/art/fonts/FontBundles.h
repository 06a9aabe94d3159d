#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// The letters of the game: "font/game.ab".
Maker FontBundles();

}  // namespace Art
