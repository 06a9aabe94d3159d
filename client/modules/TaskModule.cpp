#include "client/modules/TaskModule.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

Task<TaskModule::Infos> TaskModule::GetTaskByType(TaskType type) {
    last_ClientQuestInfoRequest->type = type;
    const auto reply = co_await Ask<ClientQuestInfoResponse>(last_ClientQuestInfoRequest);
    co_return reply.Data(&ClientQuestInfoResponse::taskinfo);
}

Task<TaskModule::Infos> TaskModule::GetTaskById(Int32 id) {
    last_ClientQuestInfoRequest->type = TaskType::None;
    last_ClientQuestInfoRequest->id = id;
    const auto reply = co_await Ask<ClientQuestInfoResponse>(last_ClientQuestInfoRequest);
    co_return reply.Data(&ClientQuestInfoResponse::taskinfo);
}

Task<Ref<ClientMuiTaskInfoResponse>> TaskModule::GetMuiTaskInfo() {
    const auto reply = co_await Ask<ClientMuiTaskInfoResponse>(last_ClientMuiTaskInfoRequest);
    if (!reply.IsSuccess()) co_return nullptr;
    _taskInfoMap.Clear();
    for (const Ref<TaskInfo>& task : *reply->taskinfo) _taskInfoMap.Add(task->id, task);
    _taskRewardInfoMap = reply->taskPointReward;
    co_return reply.Whole();
}

Task<TaskModule::Infos> TaskModule::ClaimRewards(Ref<Array<Int32>> id) {
    last_ClientSubmitQuestRequest->taskId = std::move(id);
    const auto reply = co_await Ask<ClientSubmitQuestResponse>(last_ClientSubmitQuestRequest);
    if (!reply.IsSuccess()) co_return nullptr;
    for (const Ref<TaskInfo>& task : *reply->taskinfo)
        if (_taskInfoMap.ContainsKey(task->id)) _taskInfoMap.Put(task->id, task);
    co_return reply->taskinfo;
}

Task<Ref<ClientClaimWeekPointGiftResponse>> TaskModule::ClaimWeekPointGift(Int32 id) {
    last_ClientClaimWeekPointGiftRequest->id = id;
    const auto reply = co_await Ask<ClientClaimWeekPointGiftResponse>(last_ClientClaimWeekPointGiftRequest);
    if (reply.IsSuccess()) TakeOver(reply->taskPointReward);
    co_return reply.Whole();
}

Task<Ref<ClientClaimDailyTurnResponse>> TaskModule::ClaimDailyTurn(Int32 id) {
    last_ClientClaimDailyTurnRequest->id = id;
    const auto reply = co_await Ask<ClientClaimDailyTurnResponse>(last_ClientClaimDailyTurnRequest);
    if (reply.IsSuccess()) TakeOver(reply->taskPointReward);
    co_return reply.Whole();
}

bool TaskModule::IsGetReward(Int32 id) const {
    return _taskRewardInfoMap->Get(id) == 1;
}

}  // namespace Kavra::Client::Modules
