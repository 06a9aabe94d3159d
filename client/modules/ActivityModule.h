#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/types/DateTime.h"
#include "protocol/messages/activity/Activities.schema.h"
#include "protocol/messages/task/Tasks.schema.h"
#include "tables/sheets/GameDataManager.h"

namespace Kavra::Client::Modules {

// Activities, such as signing in each day, the piggy bank and the month card, with their tasks. The server
// pushes what changes.
class ActivityModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    using ActivityInfo = Data::Proto::ActivityInfo;
    using TaskInfo = Data::Info::TaskInfo;
    using Tasks = Varnis::HashMap<Int32, Varnis::Ref<TaskInfo>>;
    using Ids = Varnis::Ref<Varnis::ArrayList<Int32>>;

    explicit ActivityModule(KavraClient& client);

    // By their ids in the tables. Entries are added and replaced, never removed.
    Varnis::HashMap<Int32, Varnis::Ref<ActivityInfo>> ActivityInfos;
    Tasks TaskInfos;
    // In UTC.
    Varnis::DateTime MonthCardExpiredTime;
    // Raised after each push.
    EventHandle<Varnis::Ref<Data::Proto::ServerActivityInfoNotify>> OnActivityInfoChange;

    // Asks for everything, and fills the fields above.
    Varnis::Task<> C2S_GetActivityInfo();
    // These return the code of the answer.
    Varnis::Task<Int32> C2S_ClaimActivityTask(Int32 activityId, Ids taskId);
    Varnis::Task<Int32> C2S_GetPiggyReward(Int32 ActivityId);
    Varnis::Task<Int32> C2S_BuyMonthCard(Int32 activityId);
    Varnis::Task<Int32> C2S_GetMonthCardTaskReward(Int32 activityId);
    Varnis::Task<> C2S_SatrtPiggyActivity();

    // ---- The month card

    // The whole days that the card still runs. 0 also on the first day after its end, and then negative.
    Int32 GetCardRemainDay() const;
    bool IsMonthCardExpire() const;
    // The first month card that can be bought or runs, or null.
    Varnis::Ref<ActivityInfo> GetNowMonthCardActivity() const;
    // Raises NullReferenceException when there is no month card.
    bool MonthCardReweardCanGet() const;
    // Whether a player who has bought the card can take its gift.
    bool HasMonthCardGift() const;

    // ---- Gifts of each day

    // The tasks whose gifts can be taken now, without those of later days.
    Varnis::Ref<Varnis::ArrayList<Int32>> ReadyTasks(Int32 activityId) const;
    bool HasGift(Int32 activityId) const { return ReadyTasks(activityId)->Count() > 0; }

    // ---- Signing in, every week anew

    static constexpr Int32 WeekSign = 103;
    Varnis::Ref<ActivityInfo> GetWeekActivityInfo() const { return ActivityInfos.Get(WeekSign); }
    // Whether to tell the player of a gift. Always false during the tutorial.
    Varnis::Task<bool> IsWeekSignReward();
    // Takes all gifts that wait, also those of earlier days. True when the server answers with exactly 200.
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
