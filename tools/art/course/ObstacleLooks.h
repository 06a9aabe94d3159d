#pragma once

#include "platform/engine/assets/FontAsset.h"
#include "tools/art/course/Props.h"
#include "tools/art/course/Site.h"

namespace Art {

// What AddLook needs to know of an entity.
struct Obstacle {
    Art::Props& Props;
    // Null for entities that come onto a course during a match, since they have no place of their own.
    const Art::Site* Site;
    GameObject& Object;  // stands where the entity does
    const Components& Parts;
    bool IsDoorLeaf = false;
    std::shared_ptr<Engine::FontAsset> Font = nullptr;  // for boards that show numbers
    std::string_view Loose = {};  // the colour of ground that tilts, slips away or breaks; empty for planks
};

// Shows an entity: its collider, exact to the centimetre, in colours that tell what it does, and around it
// things that nobody can touch. Each kind of obstacle has its look in ObstacleLooks.cpp; a kind without one
// does not compile. Raises Varnis::ArgumentException for an entity of two kinds whose looks would hide each
// other.
void AddLook(const Obstacle& obstacle);

}  // namespace Art
