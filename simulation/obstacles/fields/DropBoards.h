#pragma once

#include <set>

#include "platform/lockstep/physics/Contacts3D.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/model/frame/ObstacleHooks.h"

// Fields of boards that drop as soon as a character lands on them, but for a path of safe ones. Each round
// has another path, and nobody sees it.
namespace Simulation::ItemRules {

void Init(Frame& frame, ItemDropBoard& item, Lockstep::EntityRef entity);
// Characters cannot jump off a board that is about to fall, or falls already. Boards lead bots.
void AddGround(GroundRules& ground, std::type_identity<ItemDropBoard>);
void OnCollisionEnter3D(Frame& frame, ItemDropBoard& item, const Lockstep::Collision3D& collision);
void OnTriggerEnter3D(Frame& frame, ItemDropBoard& item, const Lockstep::Trigger3D& trigger);

// Lays the path, from the first row to the last one. It never turns back, and no two parts of it lie side by
// side. Around holes it may find no way on, and ends there.
void Init(Frame& frame, ItemDropBoardControl& item, Lockstep::EntityRef entity);
// Sends a bot on from the board that holds it: to safe ones that others have found, or to one that nobody has
// tried.
void SetBotPath(Frame& frame, const ItemDropBoardControl& item, const ItemDropBoard& board,
                Lockstep::EntityRef character);
// Whether a path over the cells `hashSet` could go on at the cell `random`, which has to lie beside exactly
// one of them. The number of a cell is its row times 100, plus its column.
bool CanSelect(const std::set<int>& hashSet, int random);

}  // namespace Simulation::ItemRules
