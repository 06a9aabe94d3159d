#pragma once

#include <cstdint>

#include "gate/server/Goods.h"
#include "simulation/model/Characters.schema.h"

// The skills that players have learned.
namespace Gate::Server::Skills {

// The state of a skill, a value of SkillStates.
std::int32_t StateOf(const Player& player, std::int32_t id);

// The active skill that a player takes into a race, and how long he waits between two uses. Computed here,
// since clients could lie about it.
Simulation::PlayerSkill InRace(const Player& player);

// What a player has earned, with what his skills add to it. What is less than one is kept for the next time.
// To be called for each payment once.
Goods Raise(Player& player, Goods earned);

}  // namespace Gate::Server::Skills
