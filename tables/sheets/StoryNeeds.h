#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "tables/sheets/StoryRows.schema.h"

namespace Kavra::Data {

class GameDataManager;

// How far somebody is.
struct StoryProgress {
    std::function<bool(std::int32_t place)> IsClear;
    std::int32_t Level = 0;
    std::optional<std::int32_t> Score;  // of ranked races. Not known yet, it locks nothing
};

// One of the things that a place of the story waits for.
struct StoryNeed {
    bool IsMet;
    std::int32_t Words;  // in StoryDialogue; 0 for what goes without saying
    // What stands in them: a number, or the name of a rank as tables have it.
    std::int32_t Level = 0;
    Varnis::Text Rank = {};

    // "Reach level 5", in the player's language.
    std::string Text(const GameDataManager& tables) const;
};

// The place before it, a level and a rank. The server lets nobody in before all are met, and clients say what
// is missing.
std::vector<StoryNeed> NeedsOf(const GameDataManager& tables, const Table::Data::T_StoryLevelPoint& place,
                               const StoryProgress& progress);

// What a row of StoryDialogue says, with the value in the place of its "s%". Empty without such a row.
std::string StoryText(const GameDataManager& tables, std::int32_t words, std::string_view value);

}  // namespace Kavra::Data
