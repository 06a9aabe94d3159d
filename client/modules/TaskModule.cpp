#include "client/modules/TaskModule.h"

#include <algorithm>
#include <vector>

#include "client/modules/CharacterModule.h"
#include "framework/core/collections/ArrayOf.h"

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
    reply->taskinfo = co_await AddMissing(reply->taskinfo);
    _taskInfoMap.Clear();
    for (const Ref<TaskInfo>& task : *reply->taskinfo) _taskInfoMap.Add(task->id, task);
    _taskRewardInfoMap = reply->taskPointReward;
    co_return reply.Whole();
}

Task<TaskModule::Infos> TaskModule::AddMissing(Infos tasks) {
    using enum TaskType;
    std::vector<Ref<TaskInfo>> all(tasks->begin(), tasks->end());
    const bool isInClub = !Client.CharacterModule->RoleInfo->club_uuid.IsNullOrEmpty();
    for (const TaskType type : {Achieve, Level, Club, ClubWeekActive}) {
        if ((type == Club || type == ClubWeekActive) && !isInClub) continue;
        if (std::ranges::any_of(all, [type](const auto& task) { return task->taskType == type; })) continue;
        if (const Infos more = co_await GetTaskByType(type))
            all.insert(all.end(), more->begin(), more->end());
    }
    co_return ArrayOf(all);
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
