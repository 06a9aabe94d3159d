#include "app/battle/runtime/TaskBase.h"

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/WatchedCourse.h"

namespace Fight {

using namespace Simulation;

namespace {

// Null without a match.
const Frame* VerifiedFrame() {
    const WatchedCourse* const course = WatchedCourse::Current();
    return course ? course->VerifiedFrame() : nullptr;
}

// 0 for what was never counted.
template <class Key>
int CountOf(Lockstep::DictionaryHandle<Key, std::int32_t> counts, Key key) {
    const Frame* const frame = VerifiedFrame();
    if (!frame) return 0;
    const auto found = frame->Heap().TryResolve(counts);
    const std::int32_t* const count = found ? found.Find(key) : nullptr;
    return count ? *count : 0;
}

}  // namespace

TaskBase::TaskBase() {
    FightBase::Inst()->GameStartAction.Add<&TaskBase::OnStartGame>(this);
    FightBase::Inst()->DynamicAssetDBAction.Add<&TaskBase::DynamicMainConfig>(this);
}

TaskInfo& TaskBase::GetTaskInfo(int userId) {
    if (const WatchedCourse* const course = userId == 0 ? WatchedCourse::Current() : nullptr)
        userId = course->curLookUUID;
    return taskInfos_[userId];
}

void TaskBase::OnTaskEvent(GTaskType type, int parameter) {
    const RoleTask task = GetRoleTask();
    TaskInfo& info = GetTaskInfo(0);
    switch (type) {
        case GTaskType::PassTime:
            info.raceTime = task.raceTime.ToFloat();
            break;
        case GTaskType::Rank:
            info.rank = task.rank;
            break;
        case GTaskType::DieCount:
            info.dieCount = task.dieCount;
            break;
        case GTaskType::HitDownCount:
            info.hitDownCount = task.hitDownCount;
            break;
        case GTaskType::Score:
            info.score = task.score;
            break;
        case GTaskType::Result:
            info.result = task.result;
            break;
        case GTaskType::UseItem: {
            const auto item = static_cast<GTaskItemType>(parameter);
            info.useItems[item] = CountOf(task.useItems, item);
            break;
        }
        case GTaskType::Goods:
            info.goods[parameter] = CountOf(task.goods, parameter);
            break;
        default:
            break;
    }
    LocalTaskChanged(type, parameter, info);
}

RoleTask TaskBase::GetRoleTask() const {
    const Frame* const frame = VerifiedFrame();
    const Role* const role = frame ? frame->TryGet<Role>(WatchedCourse::Current()->LocalPlayerRef) : nullptr;
    return role ? role->task : RoleTask();
}

void TaskBase::DynamicMainConfig(Lockstep::AssetDatabase& assets) {
    FightInfo& info = FightBase::Inst()->FightInfo;
    // The task of the last match is no asset of this one.
    info.RuntimePlayer.taskConfig = {};
    if (info.maiTaskConfig) info.RuntimePlayer.taskConfig = {assets.Add(info.maiTaskConfig)};
}

}  // namespace Fight
