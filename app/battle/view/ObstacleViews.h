#pragma once

#include "app/battle/view/EntityView.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// Adds to the object of an entity what shows how it acts, by the components that the entity has. All of it
// goes with the object. For every entity that has just got its object; the frame is one in which it exists.
void AddObstacleViews(EntityView& view, const Simulation::Frame& frame);

}  // namespace Fight
