#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// All sounds of art/sound, each in a bundle of its own: "race" is in "audio/race.ab".
Maker SoundBundles();

}  // namespace Art
