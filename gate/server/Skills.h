#pragma once

#include <cstdint>

#include "gate/server/Player.h"
#include "simulation/model/Characters.schema.h"

// The skills that players have learned.
namespace Gate::Server::Skills {

// The state of a skill, as it stands in its flag.
enum State : std::int32_t { kLocked, kWorks, kAtHome };
State StateOf(const Player& player, std::int32_t id);

// Values of Skill::Type. A player takes one active skill into a race; all other skills always work.
constexpr std::int32_t kShorterWait = 4, kActive = 5;
// The active skill that a player takes into a race, and how long he waits between two uses. Computed here,
// since clients could lie about it.
Simulation::PlayerSkill InRace(const Player& player);

}  // namespace Gate::Server::Skills
