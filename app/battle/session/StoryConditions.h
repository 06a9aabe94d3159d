#pragma once

#include <memory>
#include <vector>

#include "app/battle/runtime/TaskBase.h"
#include "simulation/model/BattleAssets.schema.h"

// What a point of the story asks of the player, by the tables. The first condition of a point clears it, the
// others are extra.
namespace Quen::StoryConditions {

// What the rules measure during the game: the condition that clears the point. Null when there is no such
// point.
std::shared_ptr<Simulation::GMainTaskConfig> MakeTask(int pointId);
bool IsMet(int condId, const Fight::TaskInfo& task);
// All that are met, in the order of the table.
std::vector<int> AllMet(int pointId, const Fight::TaskInfo& task);
bool IsCleared(int pointId, const Fight::TaskInfo& task);

}  // namespace Quen::StoryConditions
