#pragma once

#include "app/battle/view/EntityView.h"
#include "platform/lockstep/run/Game.h"

namespace Fight {

// Gives an object to each entity of a battle that can be seen, and moves it as its entity does. An object
// goes with its entity.
class EntityViewUpdater {
public:
    // Another game can take its place at any time; null for none.
    void Observe(Lockstep::Game* game);
    // Once in each frame, before anybody looks where things are.
    void Update(float seconds);

    // Null for what is not there, or cannot be seen.
    Engine::Handle<EntityView> GetView(Lockstep::EntityRef entity) const;

private:
    Lockstep::Game* game_ = nullptr;
};

}  // namespace Fight
