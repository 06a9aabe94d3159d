#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// The places of PlaceMaker.h, each in a bundle of its own.
Maker PlaceBundles();

}  // namespace Art
