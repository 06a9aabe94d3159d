#include "client/modules/ActivityModule.h"

#include <algorithm>

#include "client/modules/GuideModule.h"

using namespace Varnis;
using namespace Kavra::Data::Proto;
using Kavra::Data::GameDataManager;
using Kavra::Data::Info::TaskStatus;

namespace Kavra::Client::Modules {

namespace {

// The task is done, and its reward waits.
bool IsReady(const Ref<Data::Info::TaskInfo>& task) {
    return task != nullptr && task->status == TaskStatus::Claimed;
}

bool IsMonthCard(const ActivityInfo& activity) {
    return activity.TemplateId > 2000 && activity.TemplateId < 3000;
}

}  // namespace

ActivityModule::ActivityModule(KavraClient& client) : ServiceModule(client) {
    GameSession.Listen<ServerActivityInfoNotify>(
        [this](const Ref<ServerActivityInfoNotify>& notify) { S2C_ActivityInfoChangeNotify(notify); });
}

void ActivityModule::Disposing() {
    Drop(last_ClientGetActivityInfoRequest, last_ClientClaimActivityTaskRequest);
    OnActivityInfoChange.Clear();
}

void ActivityModule::S2C_ActivityInfoChangeNotify(const Ref<ServerActivityInfoNotify>& notify) {
    TakeOver(notify->ActivityInfos, notify->TaskInfos, notify->MonthCardExpiredTime);
    static_cast<void>(OnActivityInfoChange.InvokeAsync(notify));
}

void ActivityModule::TakeOver(const Infos& activities, const Ref<Tasks>& tasks, DateTime monthCard) {
    for (const Ref<ActivityInfo>& activity : activities->Values())
        ActivityInfos.Put(activity->TemplateId, activity);
    for (const Ref<TaskInfo>& task : tasks->Values()) TaskInfos.Put(task->id, task);
    MonthCardExpiredTime = monthCard;
}

Task<> ActivityModule::C2S_GetActivityInfo() {
    const auto reply = co_await Ask<ClientGetActivityInfoResponse>(last_ClientGetActivityInfoRequest);
    if (reply.IsSuccess()) TakeOver(reply->ActivityInfos, reply->TaskInfo, reply->MonthCardExpiredTime);
}

Task<std::int32_t> ActivityModule::C2S_ClaimActivityTask(Int32 activityId, Ids taskId) {
    last_ClientClaimActivityTaskRequest->ActivityId = activityId;
    last_ClientClaimActivityTaskRequest->ActivityTaskIds = std::move(taskId);
    co_return (co_await Ask<ClientClaimActivityTaskResponse>(last_ClientClaimActivityTaskRequest)).Code();
}

Task<std::int32_t> ActivityModule::C2S_GetPiggyReward(Int32 ActivityId) {
    const auto request = MakeRef<ClientClaimPiggyRankRequest>();
    request->ActivityId = ActivityId;
    co_return (co_await Ask<ClientClaimPiggyRankResponse>(request)).Code();
}

Task<std::int32_t> ActivityModule::C2S_BuyMonthCard(Int32 activityId) {
    const auto request = MakeRef<ClientbuyMonthCardRequest>();
    request->ActivityId = activityId;
    co_return (co_await Ask<ClientbuyMonthCardResponse>(request)).Code();
}

Task<std::int32_t> ActivityModule::C2S_GetMonthCardTaskReward(Int32 activityId) {
    const auto request = MakeRef<ClientGetMonthCardDayRewardRequest>();
    request->ActivityId = activityId;
    co_return (co_await Ask<ClientGetMonthCardDayRewardResponse>(request)).Code();
}

Task<> ActivityModule::C2S_SatrtPiggyActivity() {
    co_await Ask<ClientSatrtPiggyActivityResponse>(MakeRef<ClientSatrtPiggyActivityRequest>());
}

std::int32_t ActivityModule::GetCardRemainDay() const {
    return static_cast<Int32>((MonthCardExpiredTime - DateTime::UtcNow()).Ticks() / TimeSpan::TicksPerDay);
}

bool ActivityModule::IsMonthCardExpire() const {
    return MonthCardExpiredTime <= DateTime::UtcNow();
}

Ref<ActivityInfo> ActivityModule::GetNowMonthCardActivity() const {
    for (const Ref<ActivityInfo>& activity : ActivityInfos.Values())
        if (IsMonthCard(*activity) &&
            (activity->Status == ActivityStatus::InProgess || activity->Status == ActivityStatus::completely))
            return activity;
    return nullptr;
}

bool ActivityModule::MonthCardReweardCanGet() const {
    const auto day =
        GameDataManager::Instance().GetActivityTaskOpen(GetNowMonthCardActivity()->TemplateId, 1);
    return std::ranges::all_of(*day->TaskList, [&](Int32 task) { return IsReady(TaskInfos.Get(task)); });
}

bool ActivityModule::HasMonthCardGift() const {
    const Ref<ActivityInfo> card = GetNowMonthCardActivity();
    return card != nullptr && card->Status == ActivityStatus::completely && MonthCardReweardCanGet();
}

Ref<ArrayList<std::int32_t>> ActivityModule::ReadyTasks(Int32 activityId) const {
    auto ready = MakeRef<ArrayList<Int32>>();
    const Ref<ActivityInfo> activity = ActivityInfos.Get(activityId);
    if (activity == nullptr || activity->Status != ActivityStatus::InProgess) return ready;
    const auto* const days = GameDataManager::Instance().ActivityTaskOpenTemplate.Find(activityId);
    if (days == nullptr) return ready;
    // Goes through the days that there are, since a server can name any number as the progress.
    for (const auto& [day, row] : *days) {
        if (day > activity->TaskProgress || row->TaskList == nullptr) continue;
        for (const Int32 task : *row->TaskList)
            if (IsReady(TaskInfos.Get(task))) ready->Add(task);
    }
    return ready;
}

Task<bool> ActivityModule::IsWeekSignReward() {
    if (GetWeekActivityInfo() == nullptr) co_return false;
    const auto client = Client.shared_from_this();
    if (!co_await Client.GuideModule->IsGuideComplete()) co_return false;
    co_return HasGift(WeekSign);
}

Task<bool> ActivityModule::TryGetWeekSignReward() {
    if (GetWeekActivityInfo() == nullptr) co_return false;
    co_return co_await C2S_ClaimActivityTask(WeekSign, ReadyTasks(WeekSign)) == 200;
}

}  // namespace Kavra::Client::Modules
