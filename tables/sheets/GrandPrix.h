#pragma once

#include <cstdint>
#include <string>

#include "protocol/data/GameEnums.schema.h"
#include "tables/sheets/RaceRows.schema.h"

namespace Kavra::Data {

class GameDataManager;

constexpr bool IsGrandPrix(Info::GameMode mode) {
    using enum Info::GameMode;
    return mode == PrixClassicGame || mode == PrixInKindGame || mode == PrixTimingGame;
}

// 1 for classic cups, 2 for cups with toys as prizes, 3 for timed ones: the first digit of a cup's number.
constexpr std::int32_t KindOfCup(std::int32_t cup) {
    constexpr std::int32_t kOfOneKind = 1000;
    return cup / kOfOneKind;
}

// The cup that is raced by teams of this kind, or null.
Varnis::Ref<Table::Data::PrixGame> CupOf(const GameDataManager& tables, std::int32_t teamTemplate);

// The flag that holds how far a player is in a cup. A paid entry stays valid until a race begins.
std::string EntryOf(const Table::Data::PrixGame& cup);
namespace Entry {
enum : std::int32_t { kNone, kPaid, kRacing };
}

}  // namespace Kavra::Data
