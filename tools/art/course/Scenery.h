#pragma once

#include "tools/art/course/Props.h"
#include "tools/art/course/Scene.h"
#include "tools/art/course/Site.h"

namespace Art {

// Adds islands on both sides of a course, out of everybody's reach, and clouds. A course in the clouds gets a
// sea of clouds in place of islands. `shores` gets the islands, for AddWater.
void AddScenery(Props& props, GameObject& course, const Site& site, const Scene& scene,
                std::vector<Vector4>& shores);

}  // namespace Art
