/*
 * Finds the first cup whose Map equals a team's number, and names a cup's flag: cup 1002 gives
 * "fPrixEntry_1002".
 */
#include "tables/sheets/GrandPrix.h"

#include "tables/sheets/GameDataManager.h"

namespace Kavra::Data {

Varnis::Ref<Rows::PrixGame> CupOf(const GameDataManager& tables, std::int32_t teamTemplate) {
    for (const auto& cup : tables.PrixGameTemplates.Values())
        if (cup->Map == teamTemplate) return cup;
    return nullptr;
}

std::string EntryOf(const Rows::PrixGame& cup) {
    return "fPrixEntry_" + std::to_string(cup.Id);
}

}  // namespace Kavra::Data
