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

// The only level of the story so far.
constexpr std::int32_t kLevel = 1;

// What the rules measure during the game: the condition that clears the point. Null when there is no such
// point.
std::shared_ptr<Simulation::GMainTaskConfig> MakeTask(int pointId);
// The score at which the round ends; 0 when the point is not cleared by a score.
int TargetScore(int pointId);
// Ids of the conditions that are met, in the order of the table. While the game goes on, the player's present
// place counts. When it `isOver`, a place counts only if he has finished.
std::vector<int> AllMet(int pointId, const ::Fight::TaskInfo& task, bool isOver);
// Whether the point is cleared: its first condition decides, the others only add stars. `met` is what AllMet
// gave at the end.
bool IsWon(int pointId, const std::vector<int>& met);
// Why the player did not win, in his language.
std::string WhyLost(int pointId, const ::Fight::TaskInfo& task, bool isTimeUp);
// The condition in the player's language, with its number: "Get there in 40 s".
std::string TextOf(int condId);

}  // namespace Quen::StoryConditions
