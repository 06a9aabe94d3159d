#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// Writes art/obstacles/kinds.txt to "battle/obstacles.txt". Refuses names of obstacles, effects and sounds
// that do not exist.
Maker ObstacleKindsMaker();

}  // namespace Art
