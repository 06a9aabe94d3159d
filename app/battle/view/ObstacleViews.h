#pragma once

#include "app/battle/view/EntityView.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// Adds components that show how an entity acts to its object. They follow from the components that the entity
// has in `frame`. Call it once, when the object is new.
//
// Some of these components hide what is drawn of the object, and show it again later. HidesItself tells for
// which entities: their objects have to stay active.
void AddObstacleViews(EntityView& view, const Simulation::Frame& frame);
bool HidesItself(const Simulation::Frame& frame, Lockstep::EntityRef entity);

}  // namespace Fight
