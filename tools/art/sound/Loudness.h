#pragma once

#include <vector>

#include "tools/art/sound/Filter.h"

namespace Art {

// How loud a sound is to the ear, in dB after ITU-R BS.1770: in its loudest 0.2 seconds, or as a whole. A
// single channel counts as played on both sides.
double LoudnessOf(const std::vector<Samples>& channels, bool asAWhole);

// The loudness of something long, such as a race, after the same standard: silence does not count, nor what
// is much quieter than the rest.
double ProgrammeLoudnessOf(const std::vector<Samples>& channels);

}  // namespace Art
