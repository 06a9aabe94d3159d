#include "app/battle/view/EntityViewUpdater.h"

namespace Fight {

void EntityViewUpdater::Observe(Lockstep::Game* game) {
    game_ = game;
}

void EntityViewUpdater::Update(float) {}

Engine::Handle<EntityView> EntityViewUpdater::GetView(Lockstep::EntityRef) const {
    return nullptr;
}

}  // namespace Fight
