#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "tables/sheets/StoryRows.schema.h"

namespace Kavra::Data {

class GameDataManager;

// How far a player is.
struct StoryProgress {
    std::function<bool(std::int32_t place)> IsClear;
    std::int32_t Level = 0;
    // The most points that the player has ever had in ranked races, since a rank that was reached once counts
    // for ever. While they are unknown, no rank is asked for.
    std::optional<std::int32_t> MostPoints;
};

// A condition for entering a place of the story.
struct StoryNeed {
    bool IsMet;
    std::int32_t Words;  // a row of StoryDialogue; 0 for a condition without words
    // The value in these words: a level, or the key of a rank's name.
    std::int32_t Level = 0;
    Varnis::Text Rank = {};

    // "Reach level 5", in the player's language.
    std::string Text(const GameDataManager& tables) const;
};

// The conditions for a place: the place before it, a level and a rank. The server lets players in only when
// all are met, and clients show which are missing.
std::vector<StoryNeed> NeedsOf(const GameDataManager& tables, const Table::Data::T_StoryLevelPoint& place,
                               const StoryProgress& progress);

// The text of a row of StoryDialogue, with `value` in place of its "s%". Empty when there is no such row.
std::string StoryText(const GameDataManager& tables, std::int32_t words, std::string_view value);

}  // namespace Kavra::Data
