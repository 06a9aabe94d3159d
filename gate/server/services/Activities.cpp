/*
 * Runs activities with daily tasks, piggy banks that tasks fill, and month cards that bring a gift
 * each day. The centre is BeginDay, which runs when a player enters or a day begins: it collects
 * rewards left behind, moves each activity on, sends what was left and then looks at the month
 * cards. ActivityData holds what the client sees, while ActivityTimes holds the day last handled,
 * the period for which each activity was begun, and the end of the card. Requests to buy only
 * check; goods change hands on OrderPaid.
 */
#include <algorithm>
#include <iterator>
#include <optional>
#include <utility>

#include "gate/server/Flags.h"
#include "gate/server/LaterDates.h"
#include "gate/server/News.h"
#include "gate/server/Quests.h"
#include "gate/server/Quests.schema.h"
#include "gate/server/Rewards.h"
#include "gate/server/Seasons.h"
#include "gate/server/Services.h"
#include "protocol/messages/activity/Activities.schema.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "tables/sheets/Calendar.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using namespace Kavra::Data::Proto;
using Kavra::Data::ItemSourceEnum;
using Kavra::Data::Table::Data::QuenActivity;
using Kavra::Data::Table::Data::QuenMonthCard;
using Kavra::Data::Table::Data::QuenPiggyBank;
using Kavra::Data::Table::Data::Recharge;
using Kavra::Data::Table::Data::SpItemType;

namespace Gate::Server {

namespace {

using Infos = HashMap<std::int32_t, Ref<ActivityInfo>>;
using Tasks = HashMap<std::int32_t, Ref<TaskInfo>>;
constexpr std::int64_t kDay = 24 * 60 * 60;

// ---- What there is

Ref<ActivityInfo> Find(const Player& player, std::int32_t activity) {
    return player.Look<ActivityData>().ActivityInfoMap->Get(activity);
}
bool IsOn(const Player& player, std::int32_t activity) {
    const Ref<ActivityInfo> info = Find(player, activity);
    return info != nullptr && info->Status == ActivityStatus::InProgess;
}

// The tasks of one day of an activity, or of all its days for 0.
std::vector<std::int32_t> TasksOf(const Player& player, std::int32_t activity, std::int32_t onlyDay = 0) {
    std::vector<std::int32_t> tasks;
    const auto* const days = player.Lobby().Tables().ActivityTaskOpenTemplate.Find(activity);
    if (days == nullptr) return tasks;
    for (const auto& [day, row] : *days)
        if ((onlyDay == 0 || day == onlyDay) && row->TaskList != nullptr)
            tasks.insert(tasks.end(), row->TaskList->begin(), row->TaskList->end());
    return tasks;
}

// Only the tasks of days that have come can be claimed.
std::vector<std::int32_t> OpenTasksOf(const Player& player, const ActivityInfo& info) {
    std::vector<std::int32_t> open;
    // Starts at 1, since TasksOf takes 0 as all days. With a TaskProgress of 3 the lists of days
    // 1, 2 and 3 are joined, and a day without a row adds nothing.
    for (std::int32_t day = 1; day <= info.TaskProgress; ++day)
        std::ranges::copy(TasksOf(player, info.TemplateId, day), std::back_inserter(open));
    return open;
}

// The clients take over the end of the month card from each push.
DateTime MonthCardEnds(const Player& player) {
    const std::int64_t ends = player.Look<ActivityTimes>().MonthCardEnds;
    // 0 stands for no card so far. An end that has passed is still sent, since LookAtMonthCards
    // clears MonthCard but not the time.
    return ends == 0 ? DateTime() : ServerClock::At(ends);
}
// Goes by the clock alone. MonthCard can still name a card whose time is over, until
// LookAtMonthCards clears it, so whether a card is valid has to be asked here.
bool HasMonthCard(const Player& player) {
    return player.Look<ActivityTimes>().MonthCardEnds > player.Lobby().Clock.Seconds();
}

bool HasStatus(const Player& player, std::int32_t id, TaskStatus status) {
    const Ref<TaskInfo> task = Quests::Find(player, id);
    return task != nullptr && task->status == status;
}

// Sends the player his activities. The flag makes the client look again whether a gift waits.
void Push(Player& player, const std::vector<Ref<TaskInfo>>& tasks = {}) {
    auto notify = MakeRef<ServerActivityInfoNotify>();
    notify->ActivityInfos = player.Get<ActivityData>().ActivityInfoMap;
    notify->MonthCardExpiredTime = MonthCardEnds(player);
    notify->TaskInfos = MakeRef<Tasks>();
    for (const Ref<TaskInfo>& task : tasks) notify->TaskInfos->Put(task->id, task);
    player.Push(notify);
    // An empty list needs its own check, since all_of holds for it: a push without tasks must set
    // the flag. Tasks that have merely made progress leave the flag alone, but a single one with
    // another status sets it.
    const bool isUnderWay = !tasks.empty() && std::ranges::all_of(tasks, [](const Ref<TaskInfo>& task) {
        return task->status == TaskStatus::InProgress;
    });
    if (!isUnderWay) Flags::Set(player, "redWelfare", 1);
}

// ---- When it is

struct Period {
    // Differs each time that the activity comes again.
    std::int64_t Begins;
    // Only set for activities that last a number of days and do not come again.
    bool IsOver = false;
};

// Nothing for an activity that has not begun, or has no date of its own.
std::optional<Period> PeriodOf(const Player& player, const QuenActivity& activity) {
    const std::int64_t today = player.Lobby().Clock.Day();
    std::int64_t begins = 0;
    switch (static_cast<ActivityStartTimeType>(activity.StartTimeType)) {
        case ActivityStartTimeType::AbsoluteTime:
            begins = ServerClock::DayOf(activity.StartTimeValue);
            break;
        case ActivityStartTimeType::CeeateRoleTime:
            // Counts from the day on which the role was created, so each player has a period of
            // his own.
            begins = ServerClock::DayOf(ServerClock::SecondsOf(player.Role->create_time));
            break;
        case ActivityStartTimeType::SeasonTime:
            // The value of the current season takes the place of a day here, so the checks against
            // today and the length are skipped. A new value makes the activity begin anew.
            return Period{Seasons::Current(player.Lobby())};
        default:
            return std::nullopt;
    }
    if (begins > today) return std::nullopt;
    // With another type of end the activity never becomes over here, whatever EndTimeValue says.
    if (activity.EndTimeType != ActivityEndType::RelativeTime) return Period{begins};
    const std::int64_t days = activity.EndTimeValue;
    if (activity.IsCycle) return Period{Kavra::Data::Calendar::RoundOf(today, begins, days)};
    // The first day counts as well: an activity of 7 days that begins on day 100 runs on days 100
    // to 106 and is over from day 107.
    return Period{begins, today >= begins + days};
}

// Replaces what the player had of this activity and notes the period in Begun. The tasks of all
// days begin at once, so they can make progress early; OpenTasksOf is what keeps those of later
// days from being claimed.
void Begin(Player& player, const QuenActivity& activity, std::int64_t period) {
    auto info = MakeRef<ActivityInfo>();
    info->TemplateId = activity.Id;
    info->TaskProgress = 1;
    player.Get<ActivityData>().ActivityInfoMap->Put(activity.Id, info);
    player.Get<ActivityTimes>().Begun->Put(activity.Id, period);
    Quests::Begin(player, TasksOf(player, activity.Id));
}

// Called once a day for each activity. Adds to `left` what the player has not taken before it began anew.
void GoOn(Player& player, const QuenActivity& activity, Goods& left) {
    const std::optional<Period> period = PeriodOf(player, activity);
    // Without a period, what the player already has of the activity stays as it is.
    if (!period) return;
    const Ref<ActivityInfo> info = Find(player, activity.Id);
    const bool isNew =
        info == nullptr || player.Get<ActivityTimes>().Begun->Get(activity.Id) != period->Begins;
    if (period->IsOver) {
        // Also overwrites the status of a completed activity. Somebody who never began it gets
        // nothing, since it is too late to start.
        if (info != nullptr) info->Status = ActivityStatus::End;
    } else if (!isNew) {
        // Rises by one for each call, however many days have passed since the last one. Somebody
        // who was here on day 1 and comes back on day 5 gets to 2, so he skips no day's tasks.
        ++info->TaskProgress;
        // The activity once had an end. It goes on where rewards were left.
        const auto isTaken = [&](std::int32_t id) { return HasStatus(player, id, Quests::kTaken); };
        if (info->Status == ActivityStatus::End)
            info->Status = std::ranges::all_of(TasksOf(player, activity.Id), isTaken)
                               ? ActivityStatus::completely
                               : ActivityStatus::InProgess;
    } else if (activity.Type != ActivityType::Piggybank) {
        // Has to come before Begin, which resets TaskProgress to 1 and starts the same tasks
        // again. Only days that had come are paid, as with a claim.
        if (info != nullptr) left.Add(Quests::TakeLeft(player, OpenTasksOf(player, *info)));
        Begin(player, activity, period->Begins);
    } else if (info != nullptr) {
        // A new period does not fill a piggy bank by itself. The old one ends here, and
        // StartPiggyBank begins the next one when the client asks for it.
        info->Status = ActivityStatus::End;
    }
}

// ---- Tasks

std::int32_t GetAll(Player& player, const ClientGetActivityInfoRequest&,
                    ClientGetActivityInfoResponse& answer) {
    answer.ActivityInfos = player.Get<ActivityData>().ActivityInfoMap;
    answer.TaskInfo = MakeRef<Tasks>();
    // The tables may list tasks that the player has never begun. These are left out of the answer.
    for (const std::int32_t activity : answer.ActivityInfos->Keys())
        for (const std::int32_t id : TasksOf(player, activity))
            if (const Ref<TaskInfo> task = Quests::Find(player, id); task != nullptr)
                answer.TaskInfo->Put(id, task);
    answer.MonthCardExpiredTime = MonthCardEnds(player);
    return OK;
}

std::int32_t ClaimTasks(Player& player, const ClientClaimActivityTaskRequest& request,
                        ClientClaimActivityTaskResponse& answer) {
    const Ref<ActivityInfo> info = Find(player, request.ActivityId);
    if (info == nullptr) return answer.CODE_ERROR_OPEN_ACTIVITY;
    if (info->Status != ActivityStatus::InProgess) return answer.CODE_ERROR_ACTIVITY_TASK_END;
    const std::vector<std::int32_t> open = OpenTasksOf(player, *info);
    const std::vector<std::int32_t> ids(request.ActivityTaskIds->begin(), request.ActivityTaskIds->end());
    // Checks everything before anything is claimed: a single task of another activity, or of a day
    // that has not come, refuses the whole request.
    for (const std::int32_t id : ids)
        if (std::ranges::count(open, id) == 0) return answer.CODE_ERROR_OPEN_ACTIVITY_TASK;
    const std::int32_t code = Quests::Claim(player, ids, ItemSourceEnum::TASK_REWARD);
    if (code != OK) return code;

    const auto activity = player.Lobby().Tables().GetActivity(info->TemplateId);
    // An activity that comes again must stay in progress for its next round. A piggy bank must
    // stay so as well, since MayOpen refuses it otherwise; BreakPiggyBank completes it once it is
    // paid for.
    const bool isOnceForAll = activity->Type != ActivityType::Piggybank && !activity->IsCycle;
    if (isOnceForAll && std::ranges::all_of(TasksOf(player, info->TemplateId), [&](std::int32_t id) {
            return HasStatus(player, id, Quests::kTaken);
        })) {
        info->Status = ActivityStatus::completely;
        Push(player);
    }
    answer.ActivityInfos = player.Get<ActivityData>().ActivityInfoMap;
    return OK;
}

// ---- The piggy bank: tasks fill it, and who has saved enough may buy what is in it

std::int32_t StartPiggyBank(Player& player, const ClientSatrtPiggyActivityRequest&,
                            ClientSatrtPiggyActivityResponse& answer) {
    const auto& tables = player.Lobby().Tables();
    for (const std::int32_t id : tables.PiggyBankTemplate.Keys()) {
        const auto activity = tables.GetActivity(id);
        const std::optional<Period> period = PeriodOf(player, *activity);
        if (!period || period->IsOver || player.Get<ActivityTimes>().Begun->Get(id) == period->Begins)
            continue;
        Begin(player, *activity, period->Begins);
    }
    answer.ActivityInfos = player.Get<ActivityData>().ActivityInfoMap;
    return OK;
}

// What the tasks have put into the piggy bank. Rewards that are not taken yet count as well, since the client
// counts them, too.
std::int64_t SavedIn(const Player& player, const QuenPiggyBank& pig) {
    std::int64_t saved = 0;
    for (const std::int32_t id : TasksOf(player, pig.Id))
        if (HasStatus(player, id, Quests::kReady) || HasStatus(player, id, Quests::kTaken))
            saved += (*player.Lobby().Tables().TryGetQuenTask(id)->Reward)[0]->num;
    return saved;
}

// Used for the client's question and again when an order is asked for. Having saved exactly the
// target is enough.
std::int32_t MayOpen(const Player& player, const QuenPiggyBank& pig) {
    if (!IsOn(player, pig.Id)) return KavraResponse::CODE_ERROR_OPEN_ACTIVITY;
    return SavedIn(player, pig) < pig.Target ? KavraResponse::CODE_ERROR_ACTIVITY_Pig_NotEnough : OK;
}

// Hands nothing over. It only tells whether the bank may be bought.
std::int32_t OpenPiggyBank(Player& player, const ClientClaimPiggyRankRequest& request,
                           ClientClaimPiggyRankResponse& answer) {
    const auto pig = player.Lobby().Tables().PiggyBankTemplate.Get(request.ActivityId);
    if (pig == nullptr) return answer.CODE_ERROR_OPEN_ACTIVITY;
    answer.ActivityInfos = player.Get<ActivityData>().ActivityInfoMap;
    return MayOpen(player, *pig);
}

// Runs after payment and so does not ask MayOpen again. The completed status makes MayOpen refuse
// a second purchase in this period.
void BreakPiggyBank(Player& player, const QuenPiggyBank& pig) {
    if (const Ref<ActivityInfo> info = Find(player, pig.Id); info != nullptr)
        info->Status = ActivityStatus::completely;
    // Takes all that the player has of this item, and does so before the drop is given, so that
    // the same item coming out of the drop would stay with him. The amount was counted just now,
    // which is why the result of Take is not looked at.
    const Goods coins(pig.RewardId, Bags::Count(player, pig.RewardId));
    static_cast<void>(Bags::Take(player, coins, ItemSourceEnum::CostNone));
    Bags::Give(player, Rewards::Draw(player, pig.Drop), ItemSourceEnum::SHOP_BUY);
    Push(player);
}

// ---- The month card. Its activity is complete while somebody has it.

Ref<QuenMonthCard> MonthCardOf(const Player& player) {
    return player.Lobby().Tables().MonthCardTemplate.Get(player.Look<ActivityTimes>().MonthCard);
}

// Counts the places for saved outfits anew, since the card may open more of them than when it was bought.
void OpenOutfits(const Player& player) {
    std::uint32_t open = 4;
    if (const auto card = MonthCardOf(player))
        for (int i = 0; i < card->SpItemTpye->Count(); ++i)
            if (static_cast<SpItemType>((*card->SpItemTpye)[i]) == SpItemType::AvatarOutfitSlot)
                open += (*card->SpValue)[i];
    if (std::exchange(player.Role->Avatar->UnlockedOutfitSlot, open) != open)
        player.PushRole({RoleChangeField::Avatar});
}

// A gift is paid for each day until the card ends, also when the player was away or forgot to take it. `last`
// is the day on which he was here before.
Goods LeftOfMonthCard(Player& player, std::int64_t last) {
    const auto& times = player.Get<ActivityTimes>();
    if (times.MonthCard == 0) return {};
    const std::vector<std::int32_t> gifts = TasksOf(player, times.MonthCard, 1);
    // Covers the gift of the day `last` itself, which was begun then but perhaps not taken. The
    // days after it are counted below.
    Goods left = Quests::TakeLeft(player, gifts);
    const std::int64_t today = player.Lobby().Clock.Day(), ends = ServerClock::DayOf(times.MonthCardEnds);
    // Counts the days strictly between `last` and today, or the day of the card's end if that is
    // earlier. Last here on day 10 and back on day 15 makes 4, for days 11 to 14; with an end on
    // day 13 it makes 2, for days 11 and 12. Today's gift is not among them, since
    // LookAtMonthCards begins it as a task.
    const std::int64_t away = std::min(today, ends) - last - 1;
    for (const std::int32_t gift : gifts)
        if (away > 0) left.Add(Goods(player.Lobby().Tables().TryGetQuenTask(gift)->Reward).Times(away));
    return left;
}

// Ends a card whose time is over, so that it can be bought again. Each card has its activity from the
// beginning, by which it is offered.
void LookAtMonthCards(Player& player) {
    auto& times = player.Get<ActivityTimes>();
    if (times.MonthCard != 0 && !HasMonthCard(player)) {
        // In progress means for sale here. The pointer needs no check, because each card in the
        // tables gets its activity below before somebody can own it.
        Find(player, times.MonthCard)->Status = ActivityStatus::InProgess;
        // Must come before OpenOutfits, which would otherwise still count the places of the old
        // card.
        times.MonthCard = 0;
        OpenOutfits(player);
    }
    for (const std::int32_t id : player.Lobby().Tables().MonthCardTemplate.Keys()) {
        if (Find(player, id) != nullptr) continue;
        auto info = MakeRef<ActivityInfo>();
        info->TemplateId = id;
        player.Get<ActivityData>().ActivityInfoMap->Put(id, info);
    }
    // Begins the gift anew each day. The gift is always the task list of day 1, however long the
    // card runs. Yesterday's must have been collected by LeftOfMonthCard before this.
    if (times.MonthCard != 0) Quests::Begin(player, TasksOf(player, times.MonthCard, 1));
}

std::int32_t MayBuy(const Player& player, const Ref<QuenMonthCard>& card) {
    if (card == nullptr) return KavraResponse::CODE_ERROR_OPEN_ACTIVITY;
    return HasMonthCard(player) ? KavraResponse::MonthCardAlreadyBuy : OK;
}

// A card begins today, or when the player's present one ends.
void AddMonthCard(Player& player, const QuenMonthCard& card) {
    const auto& lobby = player.Lobby();
    auto& times = player.Get<ActivityTimes>();
    // Has to be kept before the end is moved, since HasMonthCard is true afterwards in either
    // case.
    const bool isNew = !HasMonthCard(player);
    // Goes back one day so that today counts as the first: a card of 30 days ends with the day
    // that is 29 days after today. When a card is still running, the days are simply added to its
    // end, so a paid order is not lost.
    if (isNew) times.MonthCardEnds = lobby.Clock.EndOfDay() - kDay;
    times.MonthCardEnds += lobby.Tables().GetActivity(card.Id)->EndTimeValue * kDay;
    if (isNew) {
        times.MonthCard = card.Id;
        Find(player, card.Id)->Status = ActivityStatus::completely;
        OpenOutfits(player);
        Quests::Begin(player, TasksOf(player, card.Id, 1));
    }
    Bags::Give(player, Goods(card.Reward), ItemSourceEnum::MONTH_CARD_BUY);
    Push(player);
}

// Only checks. The card itself comes with AddMonthCard once the order is paid, and the activity is
// put into the answer even when the purchase is refused.
std::int32_t BuyMonthCard(Player& player, const ClientbuyMonthCardRequest& request,
                          ClientbuyMonthCardResponse& answer) {
    answer.activityInfo = Find(player, request.ActivityId);
    return MayBuy(player, player.Lobby().Tables().MonthCardTemplate.Get(request.ActivityId));
}

std::int32_t TakeDailyGift(Player& player) {
    if (!HasMonthCard(player)) return KavraResponse::CODE_ERROR_ACTIVITY_MonthCard_NoBuy;
    return Quests::Claim(player, TasksOf(player, player.Get<ActivityTimes>().MonthCard, 1),
                         ItemSourceEnum::MONTH_CARD_GET);
}

// The card in the request only has to exist. The gift comes from the card that the player really
// has.
std::int32_t TakeGift(Player& player, const ClientGetMonthCardDayRewardRequest& request,
                      ClientGetMonthCardDayRewardResponse& answer) {
    if (!player.Lobby().Tables().MonthCardTemplate.ContainsKey(request.ActivityId))
        return answer.CODE_ERROR_OPEN_ACTIVITY;
    return TakeDailyGift(player);
}

// These requests name no card, since there is only one.
std::int32_t BuyTheCard(Player& player, const ClientBuyMonthCardRequest&,
                        ClientBuyMonthCardResponse& answer) {
    const auto& cards = player.Lobby().Tables().MonthCardTemplate;
    // Without a card in the tables null is passed on, which MayBuy turns into a refusal.
    return answer.code = MayBuy(player, cards.Count() == 0 ? nullptr : *cards.Values().begin());
}
std::int32_t TakeItsGift(Player& player, const ClientClaimMonthCardRequest&,
                         ClientClaimMonthCardResponse& answer) {
    return answer.code = TakeDailyGift(player);
}

// ---- News

void BeginDay(Player& player) {
    // Comes before activities begin new tasks, which count today by themselves.
    Quests::BeginDay(player);
    auto& times = player.Get<ActivityTimes>();
    // Entering and the change of day both lead here, so a second call on the same day must not
    // advance the activities or pay the gifts again.
    if (times.Day == player.Lobby().Clock.Day()) return;
    // Stores today and passes on the day stored before. This has to happen while MonthCard is
    // still set, since LookAtMonthCards clears it and the last gifts of an ended card would be
    // lost.
    Goods left = LeftOfMonthCard(player, std::exchange(times.Day, player.Lobby().Clock.Day()));
    for (const auto& activity : player.Lobby().Tables().ActivityTemplate.Values())
        GoOn(player, *activity, left);
    // Sends the rewards of the month card and of all activities together, after GoOn has added its
    // share.
    Quests::SendLeft(player, left);
    LookAtMonthCards(player);
    Push(player);
}

// See Lobby::WasAhead. A month card lasts as many days as before, since each of them brings a gift.
void DateToNow(Player& player) {
    auto& times = player.Get<ActivityTimes>();
    // With a stored day of 120 and a clock at day 100, `ahead` is 20: the stored day becomes 100
    // and a running card ends 20 days earlier. Without this BeginDay would count from a day still
    // to come.
    const std::int64_t ahead = times.Day - player.Lobby().Clock.Day();
    if (ahead <= 0) return;
    times.Day -= ahead;
    if (times.MonthCard != 0) times.MonthCardEnds -= ahead * kDay;
    for (const auto& activity : player.Lobby().Tables().ActivityTemplate.Values()) {
        const std::optional<Period> period = PeriodOf(player, *activity);
        // A stored period later than the present one would look new to GoOn, which would start the
        // tasks again. An earlier one is left alone, since that activity really has to begin anew.
        if (period && times.Begun->Get(activity->Id) > period->Begins)
            times.Begun->Put(activity->Id, period->Begins);
    }
}

void PushTasks(Player& player, const TasksChanged& news) {
    std::vector<Ref<TaskInfo>> changed;
    std::ranges::copy_if(news.Tasks, std::back_inserter(changed),
                         [](const Ref<TaskInfo>& task) { return task->taskType == TaskType::Activity; });
    if (!changed.empty()) Push(player, changed);
}

// Calls `pig` or `card` with the row of the activity that sells the product.
template <class Pig, class Card>
void ForProduct(const Player& player, const Recharge& product, const Pig& pig, const Card& card) {
    for (const auto& row : player.Lobby().Tables().PiggyBankTemplate.Values())
        if (row->RechargeId == product.Id) pig(*row);
    for (const auto& row : player.Lobby().Tables().MonthCardTemplate.Values())
        if (row->RechargeId == product.Id) card(row);
}

}  // namespace

void AddActivities(Services& services) {
    services.Handle(GetAll);
    services.Handle(ClaimTasks);
    services.Handle(StartPiggyBank);
    services.Handle(OpenPiggyBank);
    services.Handle(BuyMonthCard);
    services.Handle(TakeGift);
    services.Handle(BuyTheCard);
    services.Handle(TakeItsGift);
    Lobby& lobby = services.Lobby;
    // Sets the dates right before the listeners below are added, so that BeginDay already works
    // with corrected days.
    if (lobby.WasAhead()) DateEach(lobby, [](Player& player) { DateToNow(player); });
    lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) {
        // Comes first, since it may end the card that OpenOutfits counts. The places are counted
        // even when the day was handled before.
        BeginDay(player);
        OpenOutfits(player);
    });
    lobby.On<DayBegan>().Add([](Player& player, const DayBegan&) { BeginDay(player); });
    lobby.On<TasksChanged>().Add(PushTasks);
    lobby.On<OrderAsked>().Add([](Player& player, const OrderAsked& news) {
        ForProduct(
            player, news.Product, [&](const auto& pig) { news.Refusal = MayOpen(player, pig); },
            [&](const auto& card) { news.Refusal = MayBuy(player, card); });
    });
    lobby.On<OrderPaid>().Add([](Player& player, const OrderPaid& news) {
        ForProduct(
            player, news.Product, [&](const auto& pig) { BreakPiggyBank(player, pig); },
            [&](const auto& card) { AddMonthCard(player, *card); });
    });
}

}  // namespace Gate::Server
