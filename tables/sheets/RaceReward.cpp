/*
 * Takes the row of the rank and picks one of its rewards by a column, which the mode gives, or for
 * a cup its kind.
 */
#include "tables/sheets/RaceReward.h"

#include "tables/sheets/GrandPrix.h"

namespace Kavra::Data {

Varnis::Ref<Rows::Reward> RaceReward(const GameDataManager& tables, Info::GameMode mode,
                                     std::int32_t teamTemplate, std::int32_t rank) {
    const auto cup = IsGrandPrix(mode) ? CupOf(tables, teamTemplate) : nullptr;
    // A cup of kind 1 takes the column PrixClassicGame itself, and kind 3 the one two further on.
    const std::int32_t column =
        cup == nullptr ? static_cast<std::int32_t>(mode)
                       : static_cast<std::int32_t>(Info::GameMode::PrixClassicGame) + KindOfCup(cup->Id) - 1;
    const auto row = tables.GetGameFightReward(rank);
    if (row == nullptr || column < 0 || column >= row->Rewards->Count()) return nullptr;
    return tables.TryGetFlagRewardTemplate((*row->Rewards)[column]);
}

}  // namespace Kavra::Data
