/*
 * Plays one place of the story many times without a display and checks that it is neither too hard
 * nor too easy. PlayStory reads the map and the conditions from the tables, then Play runs two
 * games for each seed, one with CoursePlayer and one with SlowHands. WhatIsDone takes the counters
 * out of the last frame, and StoryConditions turns them into stars. The checks count those stars,
 * and WriteReached prints how the counters are spread.
 */
#include "tools/course/StoryGames.h"

#include <algorithm>
#include <cmath>
#include <iostream>
#include <vector>

#include "app/battle/runtime/TaskBase.h"
#include "app/battle/session/StoryConditions.h"
#include "framework/core/base/Exceptions.h"
#include "simulation/headless/BotRound.h"
#include "simulation/headless/CoursePlayer.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/rules/characters/RoleFlags.h"
#include "simulation/rules/characters/RoleRules.h"
#include "tables/sheets/GameDataManager.h"
#include "tools/course/SlowHands.h"

namespace Tools::Course {

using namespace Simulation;
using ::Fight::TaskInfo;
using Kavra::Data::GameDataManager;

namespace {

constexpr int Opponents = 31;
constexpr float EarlySeconds = 10;
constexpr int MostGames = 45;  // of StoryRounds: games that may bring a second or third star
// Both limits are scaled to the number of games, rounded down: for 100 games the newcomer must win
// 60, and a later star may come in 90 at most. For 10 games the share is 6, and with the one that
// chance may take, 5 are enough.
constexpr int LeastSlow = 30;  // of StoryRounds: games that must bring the newcomer the first star

struct StoryGame {
    TaskInfo Done;
    std::vector<int> Stars;  // the conditions that are rewarded; empty if the game was lost
};

// Tells the player by the missing Bot component. The frame must hold such a role, since the
// pointer is dereferenced without a check.
const Role& PlayerOf(const Frame& frame) {
    const Role* player = nullptr;
    for (const auto [entity, role] : frame.Walk<Role>())
        if (!frame.Has<Bot>(entity)) player = role;
    return *player;
}

// Copies the counters, so that they outlast the round. The items lie in the heap of the frame and
// have to be resolved through that same frame. A kind that was not used gets no entry in the map,
// which readers have to take as 0.
TaskInfo WhatIsDone(const Frame& frame, const RoleTask& task) {
    TaskInfo info{.raceTime = task.raceTime.ToFloat(),
                  .rank = task.rank,
                  .dieCount = task.dieCount,
                  .hitDownCount = task.hitDownCount,
                  .score = task.score,
                  .useItems = {},
                  .goods = {},
                  .result = task.result};
    const auto items = frame.Heap().TryResolve(task.useItems);
    for (const GTaskItemType item : {GTaskItemType::AccelerationBands, GTaskItemType::Trampoline})
        if (const std::int32_t* const count = items ? items.Find(item) : nullptr)
            info.useItems[item] = *count;
    return info;
}

// The player is taken by value, so a game starts with its own ticks, queue and chance. It is first
// asked once the round is in progress; the wait before that does not count towards its reaction
// time. The input is set before the tick that is to use it, and the loop also ends when the player
// has finished while others still run.
template <class TPlayer>
StoryGame Play(const Lockstep::AssetDatabase& assets, const Simulation::Course& course, int place, int seed,
               TPlayer player) {
    BotRound round(assets, course, Opponents, 1, seed, Opponents + 1, Quen::StoryConditions::MakeTask(place));
    const Frame& frame = round.Frame();
    while (frame.Global().State != EGameplayState::InProgress) round.Tick();
    while (frame.Global().State == EGameplayState::InProgress &&
           !RoleRules::Is(PlayerOf(frame), RoleRules::IsFinished)) {
        round.SetInput(0, player.Play(frame, 0));
        round.Tick();
    }
    StoryGame game{WhatIsDone(frame, PlayerOf(frame).task), {}};
    game.Stars = Quen::StoryConditions::AllMet(place, game.Done, true);
    // A lost game may still have met single conditions. Clearing them makes an empty list mean
    // "lost", which the counts in PlayStory rely on.
    if (!Quen::StoryConditions::IsWon(place, game.Stars)) game.Stars.clear();
    return game;
}

// Prints the sorted values at one, three, five, seven and nine tenths: of 50 games those at the
// indices 5, 15, 25, 35 and 45. They are rounded to one decimal, so 12.34 becomes 12.3. There must
// be at least one game, or the index lies outside the list.
template <class TValue>
void WriteReached(std::string_view what, const std::vector<StoryGame>& games, const TValue& value) {
    std::vector<float> values;
    for (const StoryGame& game : games) values.push_back(static_cast<float>(value(game.Done)));
    std::ranges::sort(values);
    std::cout << "          " << what;
    for (const std::size_t tenth : {1U, 3U, 5U, 7U, 9U})
        std::cout << ' ' << std::round(values[values.size() * tenth / 10] * 10) / 10;
    std::cout << '\n';
}

void WriteReached(std::string_view who, const std::vector<StoryGame>& games) {
    std::cout << "          what " << who << " reaches, from a tenth of the games to nine tenths:\n";
    // Makes a reader for one kind of item that gives 0 where WhatIsDone left no entry.
    const auto used = [](GTaskItemType item) {
        return [item](const TaskInfo& done) {
            const auto count = done.useItems.find(item);
            return count != done.useItems.end() ? count->second : 0;
        };
    };
    WriteReached("seconds", games, [](const TaskInfo& done) { return done.raceTime; });
    WriteReached("place", games, [](const TaskInfo& done) { return done.rank; });
    WriteReached("points", games, [](const TaskInfo& done) { return done.score; });
    WriteReached("falls", games, [](const TaskInfo& done) { return done.dieCount; });
    WriteReached("knocked over", games, [](const TaskInfo& done) { return done.hitDownCount; });
    WriteReached("speed arrows", games, used(GTaskItemType::AccelerationBands));
    WriteReached("trampolines", games, used(GTaskItemType::Trampoline));
}

}  // namespace

bool PlayStory(const Lockstep::AssetDatabase& assets, int place, int count, bool saysAll) {
    const GameDataManager& tables = GameDataManager::Instance();
    const auto point = tables.GetStoryLevelPoint(place);
    const auto row = tables.GetMapTemplate(point->MapId);
    if (!row) throw Varnis::InvalidOperationException("there is no map " + std::to_string(point->MapId));
    const std::string map = "Map/" + row->MapId.Str() + "/" + row->MapId.Str();
    Simulation::Course course{map, static_cast<LevelType>(row->MapType), row->TimeLim};
    course.TargetScore = Quen::StoryConditions::TargetScore(place);

    std::vector<StoryGame> games, slow;
    for (int seed = 1; seed <= count; ++seed) {
        // Both players meet the same seeds, and these start at 1 in each run, so a result can be
        // compared with that of an earlier run.
        games.push_back(Play(assets, course, place, seed, CoursePlayer()));
        slow.push_back(Play(assets, course, place, seed, SlowHands(seed)));
    }

    std::cout << place << ' ' << GameDataManager::Lang(point->Name) << " (" << row->MapId.Str() << "), "
              << count << " games\n";
    bool holdsAll = true;
    // Collects the verdict without stopping at the first broken promise. A broken one is printed
    // even if saysAll is false.
    const auto write = [&](bool holds, const std::string& text) {
        holdsAll &= holds;
        if (saysAll || !holds) std::cout << (holds ? "  holds   " : "  BROKEN  ") << text << '\n';
    };
    const auto won = std::ranges::count_if(slow, [](const StoryGame& game) { return !game.Stars.empty(); });
    // Of few games, one more may be lost by chance.
    write(won + (count < StoryRounds ? 1 : 0) >= count * LeastSlow / StoryRounds,
          std::to_string(won) + " won by the newcomer");
    // Such a loss counts against the place because this player knows the way. A loss at exactly
    // ten seconds is no longer early.
    const auto lostEarly = std::ranges::count_if(
        games, [](const StoryGame& game) { return game.Stars.empty() && game.Done.raceTime < EarlySeconds; });
    write(lostEarly == 0, std::to_string(lostEarly) + " lost in the first ten seconds");
    // Of few games, all but one may bring the star by chance.
    const auto most = count < StoryRounds ? count - 1 : count * MostGames / StoryRounds;
    // Each rewarded star must be earned at least once. The first may come in all games; a later
    // one has an upper limit as well, 45 of 50 games or 19 of 20, so that it stays worth trying
    // for.
    for (const int star : *point->RewardCond) {
        const auto earned = std::ranges::count_if(
            games, [=](const StoryGame& game) { return std::ranges::count(game.Stars, star) > 0; });
        write(earned > 0 && (star == (*point->RewardCond)[0] || earned <= most),
              std::to_string(earned) + " with the star \"" + Quen::StoryConditions::TextOf(star) + "\"");
    }
    if (saysAll) {
        WriteReached("the player", games);
        WriteReached("the newcomer", slow);
    }
    return holdsAll;
}

}  // namespace Tools::Course
