#pragma once

#include "tools/art/course/Props.h"
#include "tools/art/course/Scene.h"
#include "tools/art/course/Site.h"

namespace Art {

// Adds to `course` what never moves: the ground with its rims and piles, walls, checkpoints, the finish, the
// water, and islands and clouds around. Each ground is an object of its own, named like its collider.
void AddLand(Props& props, GameObject& course, const Simulation::Map& map, const Site& site,
             const Scene& scene);

}  // namespace Art
