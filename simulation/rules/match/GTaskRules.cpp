/*
 * Counts what each character does and checks the main task of one of them against these counts.
 * The Task methods of RoleRules write into role.task and send an event for the change, while
 * GMainTaskRules::Update reads the counts in every tenth tick of the race and ends the match on a
 * win or a failure. InitializeTask has to come before the counting, since it turns the counting on
 * and creates the dictionaries. Rank, score and result are kept without it too.
 */
#include "simulation/rules/match/GTaskRules.h"

#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/FightRules.h"
#include "simulation/rules/match/MatchSystems.h"

namespace Simulation {

using Lockstep::EntityRef;
using Lockstep::Fixed;

namespace {

constexpr int TicksBetweenChecks = 10;

// A condition not met is Normal and not Fail, and FailIf likewise gives no Win. So a task stays
// open until something decides it.
TaskResult WinIf(bool condition) {
    return condition ? TaskResult::Win : TaskResult::Normal;
}
TaskResult FailIf(bool condition) {
    return condition ? TaskResult::Fail : TaskResult::Normal;
}

// 0 for a key that was never counted.
template <class TKey>
Fixed CountOf(const Frame& frame, Lockstep::DictionaryHandle<TKey, std::int32_t> counts, TKey key) {
    // A role whose task is not active has no dictionary, which gives 0 as well.
    const auto found = frame.Heap().TryResolve(counts);
    const std::int32_t* const count = found ? found.Find(key) : nullptr;
    return count ? Fixed(*count) : Fixed::Zero;
}

TaskResult CheckRank(const Frame& frame, const Role& role, const GTC_Rank& condition) {
    // At the start somebody has to be last, and newcomers learn the course first. Later, only characters
    // count that are out of the player's sight, since he can still reach the others.
    constexpr int kFreeSeconds = 30, kMetresInSight = 25;
    const Fight& fight = frame.fight();
    if (!condition.real || fight.State != EGameplayState::InProgress || fight.StateTime < kFreeSeconds)
        return TaskResult::Normal;
    const auto distanceOf = [&](const Role& one) {
        // The root is needed because the metres in sight are taken off a distance, not off its
        // square.
        return Lockstep::FixedMath::Sqrt(RoleRules::GetDisSqrFromFinish(frame, one));
    };
    // With the role 60 metres from the finish, others count below 35. Of two at 30 and 50 only the
    // first does, so the rank is 2, which fails a minRank of 1. The role never counts itself.
    const Fixed distance = distanceOf(role) - kMetresInSight;
    int rank = 1;
    for (const auto [entity, other] : frame.Walk<Role>())
        if (RoleRules::TakesPart(*other) && distanceOf(*other) < distance) ++rank;
    return FailIf(rank > condition.minRank);
}

TaskResult Check(const Frame& frame, const Role& role, const GTC_Base& condition) {
    const Fight& fight = frame.fight();
    const bool isInProgress = fight.State == EGameplayState::InProgress;
    const RoleTask& done = role.task;
    // Some conditions can only fail, the others only win.
    if (const auto* const time = condition.TryGet<GTC_PassTime>())
        return FailIf(isInProgress && fight.StateTime > time->minTime);
    if (const auto* const rank = condition.TryGet<GTC_Rank>()) return CheckRank(frame, role, *rank);
    // minCount is the highest number allowed: with 2, the second death is still fine and the third
    // one fails.
    if (const auto* const count = condition.TryGet<GTC_DieCount>())
        return FailIf(done.dieCount > count->minCount);
    if (const auto* const count = condition.TryGet<GTC_HitDownCount>())
        return FailIf(done.hitDownCount > count->minCount);
    if (const auto* const time = condition.TryGet<GTC_LiveTime>())
        return WinIf(isInProgress && fight.StateTime >= time->minTime);
    if (const auto* const item = condition.TryGet<GTC_UseItem>())
        return WinIf(CountOf(frame, done.useItems, item->itemType) >= item->minCount);
    if (const auto* const goods = condition.TryGet<GTC_Goods>())
        return WinIf(CountOf(frame, done.goods, goods->goodsId) >= goods->minCount);
    if (const auto* const score = condition.TryGet<GTC_Score>()) return WinIf(done.score >= score->minScore);
    return TaskResult::Normal;
}

// Null for a configuration without tasks.
const GMainTaskConfig* FindTasks(const Frame& frame, AssetRefGMainTaskConfig task) {
    // An empty list counts as no configuration, so callers need a single test for null.
    const GMainTaskConfig* const config = frame.Assets.GMainTaskConfig(task);
    return config && !config->mainTasks.empty() ? config : nullptr;
}

template <class TKey>
void AddTo(Frame& frame, Lockstep::DictionaryHandle<TKey, std::int32_t> counts, TKey key, int count) {
    // Needs an existing dictionary; both callers make sure of it by testing task.active first.
    const auto found = frame.Heap().Resolve(counts);
    if (std::int32_t* const value = found.Find(key))
        *value += count;
    else
        found.Add(key, count);
}

}  // namespace

void GMainTaskRules::SetRoleEntity(Frame& frame, GMainTask& task, EntityRef roleEntity) {
    const RuntimePlayer* const player = frame.GetPlayerData(frame.Get<Role>(roleEntity).PlayerRef);
    if (!player || !player->taskConfig.Id) return;
    // An id without tasks turns the whole system off, and task gets no role.
    if (!FindTasks(frame, player->taskConfig)) return frame.Disable<GTaskSystem>();
    task.roleEntity = roleEntity;
    frame.Log(Lockstep::LogLevel::Debug, "任务角色：" + roleEntity.ToString());
    task.taskConfig = player->taskConfig;
}

void GMainTaskRules::Update(Frame& frame, GMainTask& task) {
    if (!frame.Has<Role>(task.roleEntity) || frame.Global().State != EGameplayState::InProgress ||
        frame.Number() % TicksBetweenChecks != 0)
        return;
    const TaskResult result = CheckMainTask(frame, task);
    if (result == TaskResult::Normal) return;
    Fight& fight = frame.fight();
    // PlayerFinish has to come first. Entering Finished finishes everybody still on the course,
    // and a character that has finished is not judged again, so the result of the task would be
    // lost.
    FightRules::PlayerFinish(frame, fight, task.roleEntity,
                             result == TaskResult::Win ? FinishType::Win : FinishType::Loss);
    FightRules::SetState(frame, fight, EGameplayState::Finished, true);
}

TaskResult GMainTaskRules::CheckMainTask(const Frame& frame, const GMainTask& task) {
    const GMainTaskConfig* const config = FindTasks(frame, task.taskConfig);
    if (!config) return TaskResult::Normal;
    const Role& role = frame.Get<Role>(task.roleEntity);
    std::size_t won = 0;
    TaskResult result = TaskResult::Normal;
    for (const GTC_Base& condition : config->mainTasks) {
        // The order of the conditions matters. Win then Normal gives Normal, Normal then Win gives
        // Win from the last one, and a Fail ends the loop at any place.
        result = Check(frame, role, condition);
        if (result == TaskResult::Win) ++won;
        if (result == TaskResult::Fail || won == config->mainTasks.size()) return result;
    }
    // Of several conditions, the last one decides.
    return result;
}

void RoleRules::InitializeTask(Frame& frame, Role& role) {
    const RuntimePlayer* const player = GetRuntimeConfig(frame, role);
    if (!player) return;
    RoleTask& task = role.task;
    // Statistics switch the counting on even for a player without tasks.
    if (player->isStatistics || FindTasks(frame, player->taskConfig)) task.active = true;
    if (!task.active) return;
    task.goods = frame.Heap().AllocateDictionary<std::int32_t, std::int32_t>(8);
    task.useItems = frame.Heap().AllocateDictionary<GTaskItemType, std::int32_t>(8);
}

void RoleRules::TaskRaceTime(Frame& frame, Role& role) {
    if (!role.task.active) return;
    // ProgressTime is set by FightRules::Update during the race. Both events follow from it, as
    // PassTime and LiveTime judge the same clock.
    role.task.raceTime = frame.Global().ProgressTime;
    frame.Events.TaskEvent(role.PlayerRef, GTaskType::PassTime, 0);
    frame.Events.TaskEvent(role.PlayerRef, GTaskType::LiveTime, 0);
}

void RoleRules::TaskRoleDie(Frame& frame, Role& role) {
    if (!role.task.active) return;
    ++role.task.dieCount;
    frame.Events.TaskEvent(role.PlayerRef, GTaskType::DieCount, 0);
}

void RoleRules::TaskHitDownCount(Frame& frame, Role& role) {
    if (!role.task.active) return;
    ++role.task.hitDownCount;
    frame.Events.TaskEvent(role.PlayerRef, GTaskType::HitDownCount, 0);
}

void RoleRules::TaskRank(Frame& frame, Role& role, int rank) {
    // No test of active is needed, as no dictionary is touched.
    role.task.rank = rank;
    frame.Events.TaskEvent(role.PlayerRef, GTaskType::Rank, 0);
}

void RoleRules::TaskUseItem(Frame& frame, Role& role, GTaskItemType itemType) {
    if (!role.task.active) return;
    AddTo(frame, role.task.useItems, itemType, 1);
    frame.Events.TaskEvent(role.PlayerRef, GTaskType::UseItem, static_cast<std::int32_t>(itemType));
}

void RoleRules::TaskGoodsChange(Frame& frame, Role& role, int goodsId, int count) {
    if (!role.task.active) return;
    AddTo(frame, role.task.goods, goodsId, count);
    frame.Events.TaskEvent(role.PlayerRef, GTaskType::Goods, goodsId);
}

void RoleRules::TaskScoreChange(Frame& frame, Role& role, int count) {
    const int before = role.task.score, half = FightRules::GetTargetScore(frame) / 2;
    role.task.score += count;
    // True when this change carries the score over the half: for a target of 11 the half is 5, so
    // going from 4 to 6 speaks and from 6 to 8 does not.
    if (frame.RuntimeConfig().LevelType == LevelType::Integral && before < half && role.task.score >= half)
        SendSpeechEvent(frame, role, SpeechType::ReachHalfIntegral_Integral);
    frame.Events.TaskEvent(role.PlayerRef, GTaskType::Score, 0);
    // Passes the total, not the change, and comes last because it may end the race for this
    // character.
    FightRules::CheckPlayerFinish_Integral(frame, frame.fight(), role.EntityRef, role.task.score);
}

void RoleRules::TaskResult(Frame& frame, Role& role, bool isWin) {
    role.task.result = isWin;
    frame.Events.TaskEvent(role.PlayerRef, GTaskType::Result, 0);
}

}  // namespace Simulation
