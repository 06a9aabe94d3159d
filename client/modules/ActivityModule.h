#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/types/DateTime.h"
#include "protocol/messages/activity/Activities.schema.h"
#include "protocol/messages/task/Tasks.schema.h"
#include "tables/sheets/GameDataManager.h"

namespace Kavra::Client::Modules {

// Activities, as signing in each day, the piggy bank and the month card, with their tasks. The server pushes
// what changes.
class ActivityModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    using ActivityInfo = Data::Proto::ActivityInfo;
    using TaskInfo = Data::Info::TaskInfo;
    using Tasks = Varnis::HashMap<Int32, Varnis::Ref<TaskInfo>>;
    using Ids = Varnis::Ref<Varnis::ArrayList<Int32>>;

    explicit ActivityModule(KavraClient& client);

    // By their ids in the tables. Nothing ever leaves them.
    Varnis::HashMap<Int32, Varnis::Ref<ActivityInfo>> ActivityInfos;
    Tasks TaskInfos;
    // In UTC.
    Varnis::DateTime MonthCardExpiredTime;
    // After each push.
    EventHandle<Varnis::Ref<Data::Proto::ServerActivityInfoNotify>> OnActivityInfoChange;

    // Everything, into the fields above.
    Varnis::Task<> C2S_GetActivityInfo();
    // These give the code of the answer.
    Varnis::Task<Int32> C2S_ClaimActivityTask(Int32 activityId, Ids taskId);
    Varnis::Task<Int32> C2S_GetPiggyReward(Int32 ActivityId);
    Varnis::Task<Int32> C2S_BuyMonthCard(Int32 activityId);
    Varnis::Task<Int32> C2S_GetMonthCardTaskReward(Int32 activityId);
    Varnis::Task<> C2S_SatrtPiggyActivity();

    // ---- The month card

    // Whole days; 0 also during the first day without it, then below.
    Int32 GetCardRemainDay() const;
    bool IsMonthCardExpire() const;
    // The first one that can be bought or runs, or null.
    Varnis::Ref<ActivityInfo> GetNowMonthCardActivity() const;
    // NullReferenceException when there is no such activity.
    bool MonthCardReweardCanGet() const;
    // For who has bought one.
    bool HasMonthCardGift() const;

    // ---- Gifts of each day

    // The tasks whose gifts can be taken now. Nothing of days that are still to come.
    Varnis::Ref<Varnis::ArrayList<Int32>> ReadyTasks(Int32 activityId) const;
    bool HasGift(Int32 activityId) const { return ReadyTasks(activityId)->Count() > 0; }

    // ---- Signing in, every week anew

    static constexpr Int32 WeekSign = 103;
    Varnis::Ref<ActivityInfo> GetWeekActivityInfo() const { return ActivityInfos.Get(WeekSign); }
    // Whether to tell the player of a gift. Nobody is bothered with it during the tutorial.
    Varnis::Task<bool> IsWeekSignReward();
    // All that wait, also of the days before. True for exactly 200.
    Varnis::Task<bool> TryGetWeekSignReward();

    Varnis::Ref<Data::Proto::ClientGetActivityInfoRequest> last_ClientGetActivityInfoRequest =
        Varnis::MakeRef<Data::Proto::ClientGetActivityInfoRequest>();
    Varnis::Ref<Data::Proto::ClientClaimActivityTaskRequest> last_ClientClaimActivityTaskRequest =
        Varnis::MakeRef<Data::Proto::ClientClaimActivityTaskRequest>();

protected:
    void Disposing() override;

private:
    using Infos = Varnis::Ref<Varnis::HashMap<Int32, Varnis::Ref<ActivityInfo>>>;

    void S2C_ActivityInfoChangeNotify(const Varnis::Ref<Data::Proto::ServerActivityInfoNotify>& notify);
    void TakeOver(const Infos& activities, const Varnis::Ref<Tasks>& tasks, Varnis::DateTime monthCard);
};

}  // namespace Kavra::Client::Modules
