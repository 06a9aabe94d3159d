#include "gate/server/Quests.h"

#include <algorithm>
#include <optional>
#include <set>
#include <utility>

#include "framework/core/collections/ArrayList.h"
#include "gate/server/Flags.h"
#include "gate/server/Lobby.h"
#include "gate/server/Mails.h"
#include "gate/server/News.h"
#include "gate/server/Rewards.h"
#include "gate/server/Seasons.h"
#include "gate/server/Skills.h"
#include "protocol/messages/KavraResponse.schema.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/role/Progress.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::Proto::QuenRaceInfo;

namespace Gate::Server::Quests {

namespace {

using Row = Kavra::Data::Table::Data::QuenTask;

ConditonType ConditionOf(const Row& row) {
    return static_cast<ConditonType>((*row.Condition)[0]);
}
std::int32_t ValueOr(const Row& row, std::int32_t otherwise) {
    return row.Value == nullptr || row.Value->Count() == 0 ? otherwise : (*row.Value)[0];
}

std::int64_t Clothes(const Player& player) {
    const auto& tables = player.Lobby().Tables();
    return std::ranges::count_if(
        player.Look<Bag>().Map->Get(Bag::Bag_Key_Main)->Values(), [&](const Ref<ItemSnap>& stack) {
            const auto item = tables.GetItemDetail(stack->template_id);
            return item != nullptr && item->ItemClass == Kavra::Data::ItemClasses::kClothes;
        });
}

std::string_view FlagOf(const Player& player, const Row& row) {
    const auto flag = player.Lobby().Tables().TryGetFlag(ValueOr(row, 0));
    return flag == nullptr ? std::string_view() : flag->FlagKey.View();
}

// The player's present value, for a task that looks at what he has or is. Nothing for a task that adds up
// deeds.
std::optional<std::int64_t> Standing(const Player& player, const Row& row) {
    const auto& tables = player.Lobby().Tables();
    switch (ConditionOf(row)) {
        case ConditonType::ItemOwn:
            return Bags::Count(player, ValueOr(row, 0));
        case ConditonType::TimingRaceJoin:
            return player.Look<QuenRaceInfo>().TimeTrial->raceCount;
        case ConditonType::AchievePoint:
            return player.Look<AchievementData>().AchievePoint;
        case ConditonType::AvatarOwn:
            return Clothes(player);
        case ConditonType::FriendOwn:
            return player.Look<QuenFriendInfo>().FriendList->Count();
        case ConditonType::ReachLevel:
            return tables.GetLevelAndExpByExp(player.Role->exp).Level;
        case ConditonType::TotalLiked:
            return player.Look<QuenRankInfo>().Like;
        case ConditonType::TotalLargestSegment:
            return tables.GetSegment(Seasons::MostPoints(player))->Lv;
        case ConditonType::Flag:
            return Flags::Get(player, FlagOf(player, row));
        default:
            return std::nullopt;
    }
}

// What a lasting counter shows when a task begins later than the role. That does not count for the task.
std::int64_t CountedBefore(const Player& player, const Row& row) {
    const bool beginsLate = row.Date != 0 || row.FrontTask != 0 || row.ActivityId != 0;
    const bool isFlag = ConditionOf(row) == ConditonType::Flag;
    if (!beginsLate || (!isFlag && ConditionOf(row) != ConditonType::TimingRaceJoin)) return 0;
    const std::string_view key = isFlag ? FlagOf(player, row) : std::string_view();
    return key.starts_with('d') || key.starts_with('w') ? 0 : *Standing(player, row);
}

bool Fits(const Deed& deed, const Row& row) {
    if (deed.What != ConditionOf(row)) return false;
    switch (deed.What) {
        case ConditonType::No1:
            return deed.Value <= ValueOr(row, 1);
        case ConditonType::GameRaceCompete:
            return deed.Value == ValueOr(row, 1);
        default:
            return true;
    }
}

// Whether the rewards of a task wait for the player. While he is away, his club goes on filling its chests:
// they count as they stood at the end of the week in which he was here last.
bool IsReached(const Player& player, const TaskInfo& task, const Row& row) {
    if (task.status != TaskStatus::InProgress) return task.status == kReady;
    if (ConditionOf(row) != ConditonType::Flag || !FlagOf(player, row).starts_with('w')) return false;
    return Flags::GetInWeekOf(player, FlagOf(player, row), player.Look<QuestData>().WeekTime) >=
           (*row.Value2)[0];
}

// Changes the tasks of a player, and tells of all changes together.
class Change {
public:
    explicit Change(Player& player)
        : player_(player), tables_(player.Lobby().Tables()), tasks_(*player.Get<QuestData>().TaskInfo) {}

    void Note(std::initializer_list<Deed> deeds) {
        for (const auto& [id, row] : tables_.TaskTemplate) {
            const Ref<TaskInfo> task = tasks_.Get(id);
            if (task == nullptr || task->status != TaskStatus::InProgress) continue;
            std::int64_t process = (*task->process)[0];
            if (const auto standing = Standing(player_, *row))
                process = *standing - (*task->process)[1];
            else
                for (const Deed& deed : deeds)
                    if (Fits(deed, *row)) process += deed.Count;
            // The goal may have become lower since.
            if (process != (*task->process)[0] || process >= (*row->Value2)[0]) MoveTo(process, *row, task);
        }
    }

    void Begin(std::int32_t id) {
        const auto row = tables_.TryGetQuenTask(id);
        if (row == nullptr) return;
        const std::int64_t before = CountedBefore(player_, *row);
        const std::int64_t process =
            Standing(player_, *row).value_or(ConditionOf(*row) == ConditonType::DaiylLogin ? 1 : 0) - before;
        auto task = MakeRef<TaskInfo>();
        task->id = id;
        task->taskType = static_cast<TaskType>(row->Type);
        task->status = TaskStatus::InProgress;
        task->process = MakeRef<ArrayList<std::int64_t>>();
        task->process->Add(0);
        task->process->Add(before);
        task->SeasonId = MakeRef<HashMap<std::int32_t, std::int32_t>>();
        tasks_.Put(id, task);
        MoveTo(process, *row, task);
    }

    // Begins the tasks that follow a finished one, and raises TasksChanged.
    void Finish() {
        for (std::size_t i = 0; i < following_.size(); ++i)
            if (!tasks_.ContainsKey(following_[i])) Begin(following_[i]);
        if (!changed_.empty()) player_.Lobby().On<TasksChanged>()(player_, TasksChanged{changed_});
    }

private:
    void MoveTo(std::int64_t process, const Row& row, const Ref<TaskInfo>& task) {
        const std::int64_t goal = (*row.Value2)[0];
        (*task->process)[0] = std::clamp<std::int64_t>(process, 0, goal);
        changed_.push_back(task);
        if (process < goal) return;
        task->status = kReady;
        following_.insert(following_.end(), row.AfterTask->begin(), row.AfterTask->end());
    }

    Player& player_;
    const Kavra::Data::GameDataManager& tables_;
    HashMap<std::int32_t, Ref<TaskInfo>>& tasks_;
    std::vector<Ref<TaskInfo>> changed_;
    std::vector<std::int32_t> following_;
};

// Ends the week of this moment, with its points. Gives what the player has left behind, and the gifts that
// his points were enough for.
Goods EndWeek(Player& player, std::int64_t moment, const Goods& left) {
    Goods all;
    std::set<std::int32_t> points;
    for (const auto& gift : player.Lobby().Tables().TaskPointRewardTemplate.Values()) {
        if (gift->Type != Kavra::Data::PointRewards::kGift) continue;
        points.insert(gift->CostItem->id);
        if (Bags::Has(player, Goods(gift->CostItem->id, gift->CostItem->num)) &&
            Flags::GetInWeekOf(player, gift->FlagID, moment) == 0)
            all.Add(Rewards::Draw(player, gift->DropId));
    }
    for (const std::int32_t point : points)
        static_cast<void>(
            Bags::Take(player, Goods(point, Bags::Count(player, point)), Bags::ItemSourceEnum::CostNone));
    for (const auto& [item, count] : left)
        if (!points.contains(item)) all.Add(item, count);
    return all;
}

}  // namespace

void Note(Player& player, std::initializer_list<Deed> deeds) {
    if (!player.IsInGame()) return;
    // Otherwise this could count for yesterday's tasks, when a service hears of a new day before Tasks does.
    BeginDay(player);
    Change change(player);
    change.Note(deeds);
    change.Finish();
}

void Begin(Player& player, std::span<const std::int32_t> tasks) {
    Change change(player);
    for (const std::int32_t id : tasks) change.Begin(id);
    change.Finish();
}

void BeginDay(Player& player) {
    auto& quests = player.Get<QuestData>();
    const ServerClock& clock = player.Lobby().Clock;
    if (ServerClock::DayOf(quests.DayTime) == clock.Day()) return;
    const bool isNewWeek = ServerClock::WeekOf(quests.WeekTime) != clock.Week();
    quests.DayTime = clock.Seconds();
    std::vector<std::int32_t> anew;
    for (const auto& [id, row] : player.Lobby().Tables().TaskTemplate) {
        if (row->ActivityId != 0 || row->FrontTask != 0) continue;
        if (row->Date == Kavra::Data::TaskDates::kDaily ||
            (row->Date == Kavra::Data::TaskDates::kWeekly && isNewWeek) || Find(player, id) == nullptr)
            anew.push_back(id);
    }
    const Goods left = TakeLeft(player, anew);
    SendLeft(player, isNewWeek ? EndWeek(player, quests.WeekTime, left) : left);
    if (isNewWeek) quests.WeekTime = clock.Seconds();
    // Comes before new tasks begin, which count today from the start.
    Note(player, {{ConditonType::DaiylLogin}});
    Begin(player, anew);
}

bool IsOfClub(TaskType type) {
    return type == TaskType::Club || type == TaskType::ClubWeekActive;
}

bool IsFor(const Player& player, TaskType type) {
    return !IsOfClub(type) || !player.Role->club_uuid.IsNullOrEmpty();
}

Ref<TaskInfo> Find(const Player& player, std::int32_t task) {
    return player.Look<QuestData>().TaskInfo->Get(task);
}

std::int32_t Claim(Player& player, std::span<const std::int32_t> tasks, Kavra::Data::ItemSourceEnum source) {
    std::vector<Ref<TaskInfo>> taken;
    Goods rewards;
    for (const std::int32_t id : tasks) {
        const Ref<TaskInfo> task = Find(player, id);
        if (task == nullptr) return KavraResponse::CODE_ERROR;
        if (task->status == kTaken || std::ranges::count(taken, task) > 0)
            return KavraResponse::CODE_ERROR_HaveClaim;
        if (task->status != kReady) return KavraResponse::CODE_ERROR_ACTIVITY_TASK_NOT_COMPLETE;
        taken.push_back(task);
        rewards.Add(Goods(player.Lobby().Tables().TryGetQuenTask(id)->Reward));
    }
    if (taken.empty()) return KavraResponse::CODE_ERROR;
    player.Touch();
    for (const Ref<TaskInfo>& task : taken) task->status = kTaken;
    player.Lobby().On<TasksChanged>()(player, TasksChanged{taken});
    Bags::Give(player, Skills::Raise(player, rewards), source);
    return KavraResponse::CODE_OK;
}

Goods TakeLeft(Player& player, std::span<const std::int32_t> tasks) {
    Goods left;
    player.Touch();
    for (const std::int32_t id : tasks) {
        const Ref<TaskInfo> task = Find(player, id);
        const auto row = player.Lobby().Tables().TryGetQuenTask(id);
        if (task == nullptr || row == nullptr || !IsFor(player, task->taskType)) continue;
        if (!IsReached(player, *task, *row)) continue;
        task->status = kTaken;
        left.Add(Goods(row->Reward));
    }
    return Skills::Raise(player, left);
}

void SendLeft(Player& player, const Goods& left) {
    if (!left.IsEmpty()) Mails::Send(player, Kavra::Data::Letters::kLeft, left);
}

}  // namespace Gate::Server::Quests
