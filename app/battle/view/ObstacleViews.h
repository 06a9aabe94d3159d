#pragma once

#include "app/battle/view/EntityView.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// Adds to the object of an entity what shows how it acts, by the components that the entity has. All of it
// goes with the object. For every entity that has just got its object; the frame is one in which it exists.
//
// Who is shown only at times stays switched on: these components hide what is drawn of it, and have to hear
// when it comes back. HidesItself tells for whom that is so.
void AddObstacleViews(EntityView& view, const Simulation::Frame& frame);
bool HidesItself(const Simulation::Frame& frame, Lockstep::EntityRef entity);

}  // namespace Fight
