#include "simulation/rules/Systems.h"

#include "simulation/rules/characters/RoleRules.h"

namespace Simulation {

void FirstSystem::Update(Lockstep::FrameBase& frame) {
    for (const auto [entity, role] : frame.Walk<Role>())
        if (!frame.IsCulled(entity)) RoleRules::UpdateFirst(static_cast<Frame&>(frame), *role);
}

void ItemSystem::Update(Lockstep::FrameBase& frame) {
    static_cast<Frame&>(frame).Global().gameTime += frame.DeltaTime();
}

void LastSystem::Update(Lockstep::FrameBase& frame) {
    ObstacleHooks::LaterUpdate(static_cast<Frame&>(frame));
}

}  // namespace Simulation
