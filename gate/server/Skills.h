#pragma once

#include <cstdint>

#include "gate/server/Player.h"
#include "simulation/model/Characters.schema.h"

// The skills that players have learned.
namespace Gate::Server::Skills {

// The state of a skill, a value of SkillStates.
std::int32_t StateOf(const Player& player, std::int32_t id);

// The active skill that a player takes into a race, and how long he waits between two uses. Computed here,
// since clients could lie about it.
Simulation::PlayerSkill InRace(const Player& player);

}  // namespace Gate::Server::Skills
