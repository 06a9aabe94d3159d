#pragma once

#include "platform/engine/assets/FontAsset.h"
#include "tools/art/course/Props.h"
#include "tools/art/course/Site.h"

namespace Art {

// An entity whose look is made.
struct Obstacle {
    Art::Props& Props;
    // Null for what has no place of its own, since it comes onto a course during a match.
    const Art::Site* Site;
    GameObject& Object;  // stands where the entity does
    const Components& Parts;
    bool IsDoorLeaf = false;
    std::shared_ptr<Engine::FontAsset> Font = nullptr;  // for what tells numbers
    std::string_view Loose = {};  // the colour of what tilts, slips away or breaks; empty for planks
};

// Shows what an entity is: its collider to the centimetre, in the colours that tell what it does, and around
// it what nobody touches. Each kind of obstacle has its look in ObstacleLooks.cpp; one without does not
// compile. Varnis::ArgumentException where one look would hide another.
void AddLook(const Obstacle& obstacle);

}  // namespace Art
