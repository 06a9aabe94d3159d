#pragma once

#include <string_view>
#include <vector>

#include "tools/art/course/Props.h"
#include "tools/art/course/Scene.h"
#include "tools/art/course/Site.h"

namespace Art {

// Whether something of that name swims or flies beside courses.
bool IsLife(std::string_view name);

// Adds what moves slowly beside a course, on both sides of the way and out of everybody's reach. What swims
// keeps clear of `shores` (see AddWater).
void AddLife(Props& props, GameObject& course, const Site& site, const Scene& scene,
             const std::vector<Vector4>& shores);

}  // namespace Art
