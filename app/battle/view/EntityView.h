#pragma once

#include "platform/engine/scene/Component.h"
#include "platform/lockstep/entities/EntityRef.h"

namespace Fight {

// Marks an object that shows an entity of the battle, and names the entity.
class EntityView final : public Engine::Component {
public:
    using Component::Component;

    Lockstep::EntityRef Entity;
    // Its own components hide what is drawn while the entity is away, so the object stays switched on.
    bool HidesItself = false;
};

}  // namespace Fight
