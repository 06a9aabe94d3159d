#pragma once

#include <cstdint>

#include "tools/art/sound/Filter.h"
#include "tools/art/sound/Notes.h"
#include "tools/art/sound/Score.h"

namespace Art {

// What one layer of an instrument makes of a note, from the note's start on. `shift` is a factor for the
// pitch, and `seed` is for the noise.
Samples Play(const Layer& layer, const Note& note, double shift, std::uint32_t seed);

}  // namespace Art
