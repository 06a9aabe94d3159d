#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// The puppets, each in a bundle of its own: "skelo/duck.ab" has the template "duck".
Maker PuppetBundles();

}  // namespace Art
