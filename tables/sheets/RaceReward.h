#pragma once

#include "tables/sheets/GameDataManager.h"

namespace Kavra::Data {

// The reward for a place at the end of a race, or null. The server pays it, and clients show it. For every
// cup, clients send the mode PrixTimingGame, but each kind of cup has prizes of its own.
Varnis::Ref<Rows::Reward> RaceReward(const GameDataManager& tables, Info::GameMode mode,
                                     std::int32_t teamTemplate, std::int32_t rank);

}  // namespace Kavra::Data
