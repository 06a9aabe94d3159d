#pragma once

#include "app/battle/view/EntityView.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// Gives the object of an entity the components that show how the entity acts. They follow from the components
// that the entity has in `frame`. Call it once, when the object is new.
void AddObstacleViews(EntityView& view, const Simulation::Frame& frame);

}  // namespace Fight
