#pragma once

#include "tables/sheets/GameDataManager.h"

namespace Kavra::Data {

// What a place brings at the end of a race, or null: the server pays by it, and clients show it. They call
// all cups timed ones, but each kind has prizes of its own.
Varnis::Ref<Rows::Reward> RaceReward(const GameDataManager& tables, Info::GameMode mode,
                                     std::int32_t teamTemplate, std::int32_t rank);

}  // namespace Kavra::Data
