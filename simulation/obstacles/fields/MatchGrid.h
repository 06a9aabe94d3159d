#pragma once

#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/model/frame/ObstacleHooks.h"

// Cells that each show a fruit for a moment. Then one fruit is called, and all cells with another one open
// under the characters on them. This repeats as long as the race runs, with more fruits from time to time.
// After it, all cells stay where they are, and hold.
namespace Simulation::ItemRules {

void Init(Frame& frame, ItemMatchControl& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemMatchControl& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemMatchGrid& item, Lockstep::EntityRef entity);
// Characters cannot jump off a cell that is about to open.
void AddGround(GroundRules& ground, std::type_identity<ItemMatchGrid>);

// True when the fruit was called, so that everybody can know which cells will hold.
bool IsFruitCalled(const Frame& frame);

}  // namespace Simulation::ItemRules
