#include "app/battle/session/StoryConditions.h"

#include "app/core/Log.h"
#include "framework/core/util/NumberText.h"
#include "tables/sheets/GameDataManager.h"
#include "tables/sheets/StoryNeeds.h"

namespace Quen::StoryConditions {

using namespace Simulation;
using ::Fight::TaskInfo;
using Kavra::Data::GameDataManager;
using Lockstep::Fixed;

namespace {

// The numbers in the column Type of the table of conditions.
enum Kind { RaceTime = 1, Rank, Deaths, HitsDown, Bands, Trampolines, Score, First, NeverBehind };

int CountOf(const TaskInfo& task, GTaskItemType item) {
    const auto found = task.useItems.find(item);
    return found != task.useItems.end() ? found->second : 0;
}

float Measured(int kind, const TaskInfo& task) {
    switch (kind) {
        case RaceTime:
            return task.raceTime;
        case Rank:
            return static_cast<float>(task.rank);
        case Deaths:
            return static_cast<float>(task.dieCount);
        case HitsDown:
            return static_cast<float>(task.hitDownCount);
        case Bands:
            return static_cast<float>(CountOf(task, GTaskItemType::AccelerationBands));
        case Trampolines:
            return static_cast<float>(CountOf(task, GTaskItemType::Trampoline));
        default:
            return static_cast<float>(task.score);
    }
}

bool IsMet(int condId, const TaskInfo& task, bool isOver) {
    const auto row = GameDataManager::Instance().GetStoryClearCond(condId);
    if (!row || row->Type < RaceTime || row->Type > NeverBehind) return false;
    // Players who did not finish have places, too, counted from the last one.
    const bool isPlace = row->Type == Rank || row->Type >= First;
    if (!task.result && (row->Type == RaceTime || (isPlace && isOver))) return false;
    if (row->Type == First) return task.rank == 1;
    if (row->Type == NeverBehind) return true;  // the game ends when it is broken
    const float measured = Measured(row->Type, task);
    constexpr int atLeast = 1;
    return row->Judgment == atLeast ? measured >= row->Value : measured <= row->Value;
}

}  // namespace

std::shared_ptr<GMainTaskConfig> MakeTask(int pointId) {
    const auto point = GameDataManager::Instance().GetStoryLevelPoint(pointId);
    if (!point) return nullptr;
    auto config = std::make_shared<GMainTaskConfig>();
    const int condId = point->RewardCond && point->RewardCond->Count() > 0 ? (*point->RewardCond)[0] : 0;
    const auto row = GameDataManager::Instance().GetStoryClearCond(condId);
    if (!row) {
        Log().ErrorFormat("not exist story clear cond id:{0}", condId);
        return config;
    }
    const int whole = static_cast<int>(row->Value);
    const Fixed exact = Fixed::FromFloat(row->Value);
    GTC_Base task;
    switch (row->Type) {
        case RaceTime:
            task.PassTime().minTime = exact;
            break;
        case Rank:
            task.Rank() = {.minRank = whole, .real = false};
            break;
        case Deaths:
            task.DieCount().minCount = whole;
            break;
        case HitsDown:
            task.HitDownCount().minCount = whole;
            break;
        case Bands:
            task.UseItem() = {.itemType = GTaskItemType::AccelerationBands, .minCount = exact};
            break;
        case Trampolines:
            task.UseItem() = {.itemType = GTaskItemType::Trampoline, .minCount = exact};
            break;
        case Score:
            task.Score().minScore = whole;
            break;
        case First:
            task.Rank() = {.minRank = 1, .real = false};
            break;
        case NeverBehind:
            task.Rank() = {.minRank = whole, .real = true};
            break;
        default:
            return config;
    }
    config->mainTasks.push_back(task);
    return config;
}

int TargetScore(int pointId) {
    const auto point = GameDataManager::Instance().GetStoryLevelPoint(pointId);
    if (!point || !point->RewardCond || point->RewardCond->Count() == 0) return 0;
    const auto row = GameDataManager::Instance().GetStoryClearCond((*point->RewardCond)[0]);
    return row && row->Type == Score ? static_cast<int>(row->Value) : 0;
}

std::vector<int> AllMet(int pointId, const TaskInfo& task, bool isOver) {
    std::vector<int> met;
    const auto point = GameDataManager::Instance().GetStoryLevelPoint(pointId);
    if (point && point->RewardCond)
        for (const int condId : *point->RewardCond)
            if (IsMet(condId, task, isOver)) met.push_back(condId);
    return met;
}

bool IsWon(int pointId, const std::vector<int>& met) {
    const auto point = GameDataManager::Instance().GetStoryLevelPoint(pointId);
    return point && !met.empty() && met[0] == (*point->RewardCond)[0];
}

std::string WhyLost(int pointId, const TaskInfo& task, bool isTimeUp) {
    if (task.result) return GameDataManager::Lang("story_missed");
    const GameDataManager& tables = GameDataManager::Instance();
    const auto point = tables.GetStoryLevelPoint(pointId);
    const auto decides = point ? tables.GetStoryClearCond((*point->RewardCond)[0]) : nullptr;
    const bool wasLast = decides && decides->Type == NeverBehind && !isTimeUp;
    return GameDataManager::Lang(wasLast ? "story_last" : "story_late");
}

std::string TextOf(int condId) {
    const GameDataManager& tables = GameDataManager::Instance();
    const auto condition = tables.GetStoryClearCond(condId);
    return condition ? StoryText(tables, condition->MsgId, Varnis::ToText(condition->Value)) : "";
}

}  // namespace Quen::StoryConditions
