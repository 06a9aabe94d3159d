#pragma once

#include <cstdint>

#include "gate/server/Player.h"
#include "simulation/model/Characters.schema.h"

// What players have learned.
namespace Gate::Server::Skills {

// Of a skill, as its flag.
enum State : std::int32_t { kLocked, kWorks, kAtHome };
State StateOf(const Player& player, std::int32_t id);

// Of Skill::Type. One of the active ones goes along into a race; all others always work.
constexpr std::int32_t kShorterWait = 4, kActive = 5;
// What he can do there, and how long he waits between two uses. Neither is for his client to say.
Simulation::PlayerSkill InRace(const Player& player);

}  // namespace Gate::Server::Skills
