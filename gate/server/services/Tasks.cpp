/*
 * Answers what the client asks about tasks and achievement points, and hands out the rewards of
 * tasks, gifts and the wheel. Progress itself is kept by Quests: the listeners at the end pass it
 * the news of the lobby, with conditions and amounts where the news has them. Changed tasks come
 * back as TasksChanged, which sets a badge so that the client looks again. Gifts and the wheel
 * share one table and one map of states, and are told apart by the type of the row.
 */
#include <algorithm>

#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Clubs.h"
#include "gate/server/Flags.h"
#include "gate/server/News.h"
#include "gate/server/Quests.h"
#include "gate/server/Quests.schema.h"
#include "gate/server/Rewards.h"
#include "gate/server/Services.h"
#include "protocol/messages/role/Progress.schema.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using namespace Kavra::Data::PointRewards;
using Kavra::Data::ItemSourceEnum;
using Kavra::Data::Table::Data::QuenTaskPointReward;

namespace Gate::Server {

namespace {

// The tasks that fulfil the condition, in the order of the sheet.
template <class Condition>
Ref<Array<Ref<TaskInfo>>> TasksWhere(const Player& player, const Condition& condition) {
    std::vector<Ref<TaskInfo>> tasks;
    for (const std::int32_t id : player.Lobby().Tables().TaskTemplate.Keys()) {
        const Ref<TaskInfo> task = Quests::Find(player, id);
        // The condition comes last, so it can rely on a task that exists and is meant for this
        // player.
        if (task != nullptr && Quests::IsFor(player, task->taskType) && condition(*task))
            tasks.push_back(task);
    }
    return ArrayOf(tasks);
}

std::int32_t GetTasks(Player& player, const ClientQuestInfoRequest& request,
                      ClientQuestInfoResponse& answer) {
    // A request without a type asks for the single task with the given id, and any other for all
    // tasks of its type. An unknown id gives an empty list, not an error.
    answer.taskinfo = TasksWhere(player, [&](const TaskInfo& task) {
        return request.type == TaskType::None ? task.id == request.id : task.taskType == request.type;
    });
    return OK;
}

// ---- Rewards

std::int32_t ClaimTasks(Player& player, const ClientSubmitQuestRequest& request,
                        ClientSubmitQuestResponse& answer) {
    std::vector<std::int32_t> ids(request.taskId->begin(), request.taskId->end());
    // All ids are checked before anything is claimed, so a single bad one refuses the whole
    // request.
    for (const std::int32_t id : ids) {
        const Ref<TaskInfo> task = Quests::Find(player, id);
        // Activities give their own rewards, while they last.
        if (task == nullptr || task->taskType == TaskType::Activity || !Quests::IsFor(player, task->taskType))
            return answer.CODE_ERROR;
    }
    const std::int32_t code = Quests::Claim(player, ids, ItemSourceEnum::TASK_REWARD);
    if (code != OK) return code;
    // The tasks are looked up again after the claim, so that the answer shows their new state.
    // They come in the order of the sheet, and an id that was sent twice appears once.
    answer.taskinfo =
        TasksWhere(player, [&](const TaskInfo& task) { return std::ranges::count(ids, task.id) > 0; });
    return OK;
}

// 1 for a gift that was taken. The wheel is always 0: it turns as often as the player pays for it.
std::int32_t StateOf(const Player& player, const QuenTaskPointReward& reward) {
    return reward.Type == kGift && Flags::Get(player, reward.FlagID) != 0 ? 1 : 0;
}

// Holds every row of the table, not just the one that changed, so each answer that carries it
// gives the client the full picture.
Ref<HashMap<std::int32_t, std::int32_t>> StatesOf(const Player& player) {
    auto states = MakeRef<HashMap<std::int32_t, std::int32_t>>();
    for (const auto& [id, reward] : player.Lobby().Tables().TaskPointRewardTemplate)
        states->Put(id, StateOf(player, *reward));
    return states;
}

std::int32_t GetAll(Player& player, const ClientMuiTaskInfoRequest&, ClientMuiTaskInfoResponse& answer) {
    answer.taskinfo = TasksWhere(player, [](const TaskInfo&) { return true; });
    answer.taskPointReward = StatesOf(player);
    return OK;
}

// Hands out a gift once for points that the player must own but does not spend. With gifts at 50
// and 100 points, a player with 100 can take both.
std::int32_t ClaimGift(Player& player, const ClientClaimWeekPointGiftRequest& request,
                       ClientClaimWeekPointGiftResponse& answer) {
    const auto gift = player.Lobby().Tables().TaskPointRewardTemplate.Get(request.id);
    if (gift == nullptr || gift->Type != kGift) return answer.CODE_ERROR_TEMPLATE;
    if (StateOf(player, *gift) != 0) return answer.CODE_ERROR_HaveClaim;
    // The gift takes no points, so that they count for the next gift, too.
    if (!Bags::Has(player, Goods(gift->CostItem->id, gift->CostItem->num)))
        return answer.CODE_ERROR_PointNotEnough;
    // From here on StateOf gives 1, so another request for this gift ends at the check above.
    Flags::Set(player, gift->FlagID, 1);
    Bags::Give(player, Rewards::Draw(player, gift->DropId), ItemSourceEnum::WEEK_TASK_POINT_GET);
    Flags::Set(player, "redTask", 1);  // the client looks again whether a reward waits
    answer.taskPointReward = StatesOf(player);
    return OK;
}

std::int32_t TurnWheel(Player& player, const ClientClaimDailyTurnRequest& request,
                       ClientClaimDailyTurnResponse& answer) {
    const auto wheel = player.Lobby().Tables().TaskPointRewardTemplate.Get(request.id);
    if (wheel == nullptr || wheel->Type != kWheel) return answer.CODE_ERROR_TEMPLATE;
    // The turn is paid before the prize is drawn, and a player who cannot pay changes nothing.
    if (!Bags::Take(player, Goods(wheel->CostItem->id, wheel->CostItem->num), ItemSourceEnum::CostNone))
        return answer.CODE_ERROR_ItemNotEnough;
    // Drawn once and kept, because the bag and the answer have to show the same prize.
    const Goods prize = Rewards::Draw(player, wheel->DropId);
    Bags::Give(player, prize, ItemSourceEnum::DAILY_TASK_POINT_GET);
    // For the wheel this flag counts turns, while for a gift it marks that the gift was taken.
    // StateOf therefore looks at the type before it reads the flag.
    Flags::Add(player, wheel->FlagID, 1);
    Flags::Add(player, "fCount_wheelSpins", 1);
    answer.taskPointReward = StatesOf(player);
    answer.items = MakeRef<ArrayList<Ref<Goods::Item>>>();
    for (const auto& [id, count] : prize) {
        auto item = MakeRef<Goods::Item>();
        item->id = id;
        item->num = count;
        answer.items->Add(item);
    }
    return OK;
}

// Reads the sum that CountGoods builds up, not the trophies in the bag, which can be fewer.
std::int32_t GetPoints(Player& player, const AchievementData_CL_GetAchieveMentPointReq&,
                       AchievementData_CL_GetAchieveMentPointRsp& answer) {
    answer.AchievePoint = player.Get<AchievementData>().AchievePoint;
    return OK;
}

// ---- What counts

// Trophies count as points for ever, also when they are spent.
void CountGoods(Player& player, const GoodsGained& news) {
    // The sum grows before Quests::Note runs, so that the new points are already there when
    // progress is looked at.
    player.Get<AchievementData>().AchievePoint += news.Gained.Count(Kavra::Data::Items::kTrophies);
    Quests::Note(player);
}

void CountRace(Player& player, const Raced& news) {
    using enum ConditonType;
    const auto& report = news.Report;
    const auto& race = *report.raceItem;
    auto& counted = player.Get<RoundCounted>();
    // A new race starts at 1 and each further report adds 1, so the third report of a race has
    // Round 3. This happens before the return below: if a player did not run in the first round,
    // the next one would otherwise go on from the number of the race before.
    counted.Round = report.IsNewRace ? 1 : counted.Round + 1;
    if (!news.HasRun) return;
    // A race of several rounds is one race.
    const auto once = [&](bool is) { return std::int64_t{is && counted.Round == 1}; };
    // Conditions that were not met go along with an amount of 0: a rank of 0 gives No1 nothing,
    // and a ranked race of three rounds gives RankingRaceJoin 1, 0 and 0. Negative distances and
    // counts are raised to 0, so that a report cannot take progress away.
    Quests::Note(player, {{GameRaceCompete, 1, counted.Round},
                          {RaceChampion, std::int64_t{race.isChampion}},
                          {No1, std::int64_t{race.rank > 0}, race.rank},
                          {MultiRaceJoin, once(race.PlayerNumMode == PlayerNumMode::MULTIPLE)},
                          {RankingRaceJoin, once(race.GameMode == GameMode::RANK)},
                          {ForwardDistance, std::max(report.forwardDistance, 0)},
                          {GameInterfere, std::max(report.interfereCount, 0)}});
}

// Only members can take the rewards of a club's tasks.
void SendLeftOfClub(Player& player, const Clubs::Leaves&) {
    std::vector<std::int32_t> ids;
    // Goes through the rows directly, since TasksWhere would drop the types that Quests::IsFor
    // does not allow the player.
    for (const auto& [id, row] : player.Lobby().Tables().TaskTemplate)
        if (Quests::IsOfClub(static_cast<TaskType>(row->Type))) ids.push_back(id);
    // What TakeLeft returns is handed straight to SendLeft, so both work on the same tasks of the
    // club.
    Quests::SendLeft(player, Quests::TakeLeft(player, ids));
}

// Makes the client look again whether there is a reward to take.
void ShowBadge(Player& player, const TasksChanged& news) {
    // One task that is no longer in progress is enough. Activities are left out, as ClaimTasks
    // does not accept them either.
    const bool isBadge = std::ranges::any_of(news.Tasks, [](const Ref<TaskInfo>& task) {
        return task->taskType != TaskType::Activity && task->status != TaskStatus::InProgress;
    });
    if (isBadge) Flags::Set(player, "redTask", 1);
}

}  // namespace

void AddTasks(Services& services) {
    services.Handle(GetTasks);
    services.Handle(ClaimTasks);
    services.Handle(GetAll);
    services.Handle(ClaimGift);
    services.Handle(TurnWheel);
    services.Handle(GetPoints);
    Lobby& lobby = services.Lobby;
    // The day is begun first, so that Note works on the tasks as BeginDay leaves them.
    lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) {
        Quests::BeginDay(player);
        Quests::Note(player);
    });
    lobby.On<DayBegan>().Add([](Player& player, const DayBegan&) { Quests::BeginDay(player); });
    lobby.On<GoodsGained>().Add(CountGoods);
    lobby.On<GoodsSpent>().Add([](Player& player, const GoodsSpent&) { Quests::Note(player); });
    lobby.On<FlagChanged>().Add([](Player& player, const FlagChanged& news) {
        // Flags without a row in the tables are passed over, which saves a look at the tasks
        // whenever some other flag changes.
        if (player.Lobby().Tables().GetFlagByKey(news.Key) != nullptr) Quests::Note(player);
    });
    lobby.On<LikeGot>().Add([](Player& player, const LikeGot&) { Quests::Note(player); });
    lobby.On<LikeGiven>().Add(
        [](Player& player, const LikeGiven&) { Quests::Note(player, {{Quests::ConditonType::FriendLike}}); });
    lobby.On<Befriended>().Add([](Player& player, const Befriended&) { Quests::Note(player); });
    // The number goes along as one amount, so ten eggs opened together are noted in a single call
    // with 10.
    lobby.On<EggsOpened>().Add([](Player& player, const EggsOpened& news) {
        Quests::Note(player, {{Quests::ConditonType::DoGacha, news.Count}});
    });
    lobby.On<Jumped>().Add([](Player& player, const Jumped& news) {
        Quests::Note(player, {{Quests::ConditonType::GameJump, news.Count}});
    });
    lobby.On<Raced>().Add(CountRace);
    lobby.On<ScoreChanged>().Add([](Player& player, const ScoreChanged&) { Quests::Note(player); });
    lobby.On<TasksChanged>().Add(ShowBadge);
    lobby.On<Clubs::Leaves>().Add(SendLeftOfClub);
}

}  // namespace Gate::Server
