#pragma once

#include "tools/art/course/Props.h"
#include "tools/art/course/Scene.h"
#include "tools/art/course/Site.h"

namespace Art {

// Adds islands on both sides of a course, far from where anybody gets, and clouds; or clouds alone, as far as
// one sees. `shores` tells the water what stands in it.
void AddScenery(Props& props, GameObject& course, const Site& site, const Scene& scene,
                std::vector<Vector4>& shores);

}  // namespace Art
