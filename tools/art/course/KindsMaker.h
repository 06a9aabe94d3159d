#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// Brings art/obstacles/kinds.txt to "battle/obstacles.txt", once all that it names is there.
Maker ObstacleKindsMaker();

}  // namespace Art
