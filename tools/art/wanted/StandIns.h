#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// Makes clothes, figures, puppets and sounds that the design tables name and nobody has made yet. They are
// something else of the same kind, under their names.
Maker StandIns();

}  // namespace Art
