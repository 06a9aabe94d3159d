#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayND.h"
#include "protocol/messages/task/Tasks.schema.h"

namespace Kavra::Client::Modules {

// The player's tasks for a day, for a week, for levels and for the club, the achievements, and the rewards
// for the points that they bring.
class TaskModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    using TaskInfo = Data::Info::TaskInfo;
    using TaskType = Data::Info::TaskType;
    using Infos = Varnis::Ref<Varnis::Array<Varnis::Ref<TaskInfo>>>;

    explicit TaskModule(KavraClient& client) : ServiceModule(client) {}

    // These return null when the server refuses. Their answers are not kept.
    Varnis::Task<Infos> GetTaskByType(TaskType type);
    Varnis::Task<Infos> GetTaskById(Int32 id);

    // Asks for all tasks and the rewards for their points, and keeps them for GetTaskInfo and IsGetReward.
    Varnis::Task<Varnis::Ref<Data::Info::ClientMuiTaskInfoResponse>> GetMuiTaskInfo();
    // Takes the rewards of these tasks. Returns the tasks as they are afterwards, or null when the server
    // refuses.
    Varnis::Task<Infos> ClaimRewards(Varnis::Ref<Varnis::Array<Int32>> id);
    // Take a gift for the points of this week, and a turn of the wheel. Null when the server refuses.
    Varnis::Task<Varnis::Ref<Data::Info::ClientClaimWeekPointGiftResponse>> ClaimWeekPointGift(Int32 id);
    Varnis::Task<Varnis::Ref<Data::Info::ClientClaimDailyTurnResponse>> ClaimDailyTurn(Int32 id);

    // As of the last GetMuiTaskInfo, with what was taken since then.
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

    // Some servers answer GetMuiTaskInfo with the tasks of one window alone. This asks them for the types
    // that are missing.
    Varnis::Task<Infos> AddMissing(Infos tasks);
    void TakeOver(const Varnis::Ref<States>& changed) { _taskRewardInfoMap->PutAll(*changed); }

    Varnis::HashMap<Int32, Varnis::Ref<TaskInfo>> _taskInfoMap;
    // 1 for a reward that was taken.
    Varnis::Ref<States> _taskRewardInfoMap = Varnis::MakeRef<States>();
};

}  // namespace Kavra::Client::Modules
