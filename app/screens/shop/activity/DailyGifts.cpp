#include "app/screens/shop/activity/DailyGifts.h"

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/ActivityModule.h"

namespace Quen::DailyGifts {

using Kavra::Data::GameDataManager;
using Kavra::Data::Info::KavraResponse;
using Kavra::Data::Info::TaskStatus;
using Kavra::Data::Proto::ActivityStatus;

bool IsOpen(std::int32_t activity) {
    const auto info = GameGlobal::ActivityModule()->ActivityInfos.Get(activity);
    return info && info->Status == ActivityStatus::InProgess;
}

std::vector<Day> DaysOf(std::int32_t activity) {
    const GameDataManager& tables = GameDataManager::Instance();
    std::vector<Day> days;
    const auto* const rows = tables.ActivityTaskOpenTemplate.Find(activity);
    if (rows == nullptr) {
        Log().ErrorFormat("Activity {0} has no days", activity);
        return days;
    }
    for (const auto& [number, row] : *rows) {
        const bool hasTasks = row->Tasks && row->Tasks->Count() > 0;
        const auto task = hasTasks ? tables.TryGetQuenTask((*row->Tasks)[0]) : nullptr;
        if (task && task->Reward && task->Reward->Count() > 0)
            days.push_back({number, task, (*task->Reward)[0]});
        else
            Log().ErrorFormat("Day {0} of activity {1} has no gift", number, activity);
    }
    return days;
}

TaskStatus StatusOf(std::int32_t task) {
    const auto info = GameGlobal::ActivityModule()->TaskInfos.Get(task);
    return info ? info->status : TaskStatus::None;
}

Varnis::Task<bool> Take(std::int32_t activity, std::int32_t task) {
    const auto module = GameGlobal::ActivityModule();
    const auto tasks = Varnis::MakeRef<Varnis::ArrayList<std::int32_t>>();
    tasks->Add(task);
    const std::int32_t code = co_await module->C2S_ClaimActivityTask(activity, tasks);
    if (code == KavraResponse::CODE_OK) co_return true;
    if (code == KavraResponse::CODE_ERROR_ACTIVITY_TASK_END)
        FloatingTipsManager::Instance().Fire("活动已结束");
    co_await module->C2S_GetActivityInfo();
    co_return false;
}

}  // namespace Quen::DailyGifts
