/*
 * Turns the numbers in OpenCond into three needs, each with its words from OpenCondMsg, and puts
 * the missing value into these words when a text is asked for.
 */
#include "tables/sheets/StoryNeeds.h"

#include "tables/sheets/GameDataManager.h"

namespace Kavra::Data {

std::string StoryNeed::Text(const GameDataManager& tables) const {
    return StoryText(tables, Words, Rank.IsNull() ? std::to_string(Level) : GameDataManager::Lang(Rank));
}

std::vector<StoryNeed> NeedsOf(const GameDataManager& tables, const Table::Data::T_StoryLevelPoint& place,
                               const StoryProgress& progress) {
    // OpenCond must hold three numbers in this order: the place before, the level and the rank.
    const std::int32_t before = (*place.OpenCond)[0], level = (*place.OpenCond)[1];
    const auto rank = tables.GetSegmentTemplate((*place.OpenCond)[2]);
    const auto words = [&](int number) {
        return number < place.OpenCondMsg->Count() ? (*place.OpenCondMsg)[number] : 0;
    };
    // A place that the player has cleared stays open, whatever it asks for.
    const bool isClear = progress.IsClear(place.Id);
    const bool hasRank =
        !rank || !progress.MostPoints || tables.GetSegment(*progress.MostPoints)->Lv >= rank->Lv;
    // The order follows OpenCond, and words(n) belongs to its number n. A place before of 0 asks
    // for none.
    return {{isClear || before == 0 || progress.IsClear(before), words(0)},
            {isClear || progress.Level >= level, words(1), level},
            {isClear || hasRank, words(2), 0, rank ? rank->Name : Varnis::Text()}};
}

std::string StoryText(const GameDataManager& tables, std::int32_t words, std::string_view value) {
    const auto row = tables.GetStoryDialogue(words);
    if (!row) return "";
    std::string text = GameDataManager::Lang(row->Info);
    // The search goes on behind the inserted value, so a "s%" within the value cannot be replaced
    // again and again.
    for (std::size_t at = 0; (at = text.find("s%", at)) != std::string::npos; at += value.size())
        text.replace(at, 2, value);
    return text;
}

}  // namespace Kavra::Data
