#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/frame/Frame.h"

// Obstacles that swing, spin and orbit without end, once their start delay is over.
namespace Simulation::ItemRules {

// Swings to both sides. The swing replaces the rotation that the obstacle had before.
void Init(Frame& frame, ItemPendulum& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemPendulum& item, Lockstep::EntityRef entity);
// Where a swing is after so many radians: from 0 to 1, to -1 and back.
Lockstep::Fixed PingPongLine(Lockstep::Fixed x) noexcept;

// Spins about its own axis. The angle only depends on the clock, so equal spinners turn alike.
void Init(Frame& frame, ItemRotate& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemRotate& item, Lockstep::EntityRef entity);

// Circles around an entity, about that one's upward axis, and keeps its own rotation.
void Init(Frame& frame, ItemRotAround& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemRotAround& item, Lockstep::EntityRef entity);

// Stays beside its parent, and turns with it as if fixed to it. Keeps its own height.
void Init(Frame& frame, ItemSurround& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemSurround& item, Lockstep::EntityRef entity);

}  // namespace Simulation::ItemRules
