#pragma once

#include "tools/art/bundles/Maker.h"
#include "tools/art/sound/Score.h"

namespace Art {

// All sounds of art/sound, each in a bundle of its own: "race" is in "audio/race.ab". What is
// heard on courses lies in "audio/level", where battles look for it.
Maker SoundBundles();
bool IsOfCourse(const Piece& piece);

}  // namespace Art
