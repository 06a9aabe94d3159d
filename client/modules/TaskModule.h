#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayND.h"
#include "protocol/messages/task/Tasks.schema.h"

namespace Kavra::Client::Modules {

// What there is to do every day and week, for each level, in the club and once in a lifetime, and the rewards
// for the points that this brings.
class TaskModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    using TaskInfo = Data::Info::TaskInfo;
    using TaskType = Data::Info::TaskType;
    using Infos = Varnis::Ref<Varnis::Array<Varnis::Ref<TaskInfo>>>;

    explicit TaskModule(KavraClient& client) : ServiceModule(client) {}

    // Null when the server does not tell. Nothing of it is remembered.
    Varnis::Task<Infos> GetTaskByType(TaskType type);
    Varnis::Task<Infos> GetTaskById(Int32 id);

    // Everything for the window of tasks; GetTaskInfo and IsGetReward tell about it.
    Varnis::Task<Varnis::Ref<Data::Info::ClientMuiTaskInfoResponse>> GetMuiTaskInfo();
    // The tasks as they are now, or null when nothing was given.
    Varnis::Task<Infos> ClaimRewards(Varnis::Ref<Varnis::Array<Int32>> id);
    // A gift for the points of this week, and a turn of the wheel. Null when there is none.
    Varnis::Task<Varnis::Ref<Data::Info::ClientClaimWeekPointGiftResponse>> ClaimWeekPointGift(Int32 id);
    Varnis::Task<Varnis::Ref<Data::Info::ClientClaimDailyTurnResponse>> ClaimDailyTurn(Int32 id);

    // As of the last GetMuiTaskInfo, and what was claimed since then.
    Varnis::Ref<TaskInfo> GetTaskInfo(Int32 id) const { return _taskInfoMap.Get(id); }
    bool IsGetReward(Int32 id) const;

    Varnis::Ref<Data::Info::ClientQuestInfoRequest> last_ClientQuestInfoRequest =
        Varnis::MakeRef<Data::Info::ClientQuestInfoRequest>();
    Varnis::Ref<Data::Info::ClientSubmitQuestRequest> last_ClientSubmitQuestRequest =
        Varnis::MakeRef<Data::Info::ClientSubmitQuestRequest>();
    Varnis::Ref<Data::Info::ClientMuiTaskInfoRequest> last_ClientMuiTaskInfoRequest =
        Varnis::MakeRef<Data::Info::ClientMuiTaskInfoRequest>();
    Varnis::Ref<Data::Info::ClientClaimWeekPointGiftRequest> last_ClientClaimWeekPointGiftRequest =
        Varnis::MakeRef<Data::Info::ClientClaimWeekPointGiftRequest>();
    Varnis::Ref<Data::Info::ClientClaimDailyTurnRequest> last_ClientClaimDailyTurnRequest =
        Varnis::MakeRef<Data::Info::ClientClaimDailyTurnRequest>();

private:
    using States = Varnis::HashMap<Int32, Int32>;

    void TakeOver(const Varnis::Ref<States>& changed) { _taskRewardInfoMap->PutAll(*changed); }

    Varnis::HashMap<Int32, Varnis::Ref<TaskInfo>> _taskInfoMap;
    // 1 for a reward that was taken.
    Varnis::Ref<States> _taskRewardInfoMap = Varnis::MakeRef<States>();
};

}  // namespace Kavra::Client::Modules
