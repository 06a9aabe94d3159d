#pragma once

// The rules of every kind of obstacle, for code that goes through all kinds. The header of a new kind is
// added here.
#include "simulation/obstacles/ItemRules.h"
#include "simulation/obstacles/bodies/Followers.h"
#include "simulation/obstacles/bodies/PhysicsBodies.h"
#include "simulation/obstacles/bodies/Spawners.h"
#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/obstacles/fields/Doors.h"
#include "simulation/obstacles/fields/DropBoards.h"
#include "simulation/obstacles/fields/MatchGrid.h"
#include "simulation/obstacles/goods/Goods.h"
#include "simulation/obstacles/goods/IceBalls.h"
#include "simulation/obstacles/movers/Movers.h"
#include "simulation/obstacles/movers/Spinners.h"
