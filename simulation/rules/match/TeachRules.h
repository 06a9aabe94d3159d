#pragma once

#include "simulation/model/frame/Frame.h"

// The tutorial. It follows the first character that comes, step by step. `teach` must be the one in the
// frame.
namespace Simulation::TeachRules {

void Initialize(Frame& frame, Teach& teach);
void SetRoleEntity(Frame& frame, Teach& teach, Lockstep::EntityRef roleEntity);
// Called when the race begins.
void Start(Frame& frame, Teach& teach);
void NextStep(Frame& frame, Teach& teach);
// Called before the characters read their input, since a lesson may take away that of its character.
void Update(Frame& frame, Teach& teach);

// The character walked into an area with a step of its own, and out of it.
void EnterArea(Frame& frame, Teach& teach, const TeachArea& area);
void ExitArea(Frame& frame, Teach& teach, const TeachArea& area);

}  // namespace Simulation::TeachRules
