#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// For clothes, figures, puppets and sounds that the design tables name and nobody has made yet: something
// else of their kind under their names.
Maker StandIns();

}  // namespace Art
