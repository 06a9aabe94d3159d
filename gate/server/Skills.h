#pragma once

#include <cstdint>

#include "gate/server/Player.h"
#include "simulation/model/Characters.schema.h"

// What players have learned.
namespace Gate::Server::Skills {

// One of SkillStates.
std::int32_t StateOf(const Player& player, std::int32_t id);

// What he can do there, and how long he waits between two uses. Neither is for his client to say.
Simulation::PlayerSkill InRace(const Player& player);

}  // namespace Gate::Server::Skills
