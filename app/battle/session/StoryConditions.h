#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "app/battle/runtime/TaskBase.h"
#include "simulation/model/BattleAssets.schema.h"

// What a point of the story asks of the player, by the tables. The first condition of a point clears it, the
// others are extra.
namespace Quen::StoryConditions {

// The only one that there is so far.
constexpr std::int32_t kLevel = 1;

// What the rules measure during the game: the condition that clears the point. Null when there is no such
// point.
std::shared_ptr<Simulation::GMainTaskConfig> MakeTask(int pointId);
// What the round counts up to then; 0 when the point is not cleared by a score.
int TargetScore(int pointId);
// All that are met, in the order of the table. While the game goes on, a place counts as it is now; in the
// end only for who has got there.
std::vector<int> AllMet(int pointId, const Fight::TaskInfo& task, bool isOver);
// The first condition decides; the others only add stars. `met` are all that are met in the end.
bool IsWon(int pointId, const std::vector<int>& met);
// What ended a game that he has not won, in the player's language.
std::string WhyLost(int pointId, const Fight::TaskInfo& task, bool isTimeUp);
// "Get there in 40 s", with the number that the condition wants.
std::string TextOf(int condId);

}  // namespace Quen::StoryConditions
