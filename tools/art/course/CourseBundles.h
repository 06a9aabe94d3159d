#pragma once

#include <vector>

#include "tools/art/bundles/Maker.h"

namespace Art {

// A scene for each map of data/battle, as "MillRace" in "scene/millrace.ab"; one object in it is the whole
// course. What comes onto courses during a match is in "object/log.ab" and the like. The small maps of single
// obstacles have no scene.
std::vector<Maker> CourseBundles();

}  // namespace Art
