#include "app/battle/runtime/TaskBase.h"

#include "app/battle/runtime/FightBase.h"

namespace Fight {

TaskBase::TaskBase() {
    FightBase::Inst()->GameStartAction.Add<&TaskBase::OnStartGame>(this);
    FightBase::Inst()->DynamicAssetDBAction.Add<&TaskBase::DynamicMainConfig>(this);
}

TaskInfo& TaskBase::GetTaskInfo(int uuid) {
    return taskInfos_[uuid];
}

void TaskBase::OnTaskEvent(Simulation::GTaskType, int) {}

Simulation::RoleTask TaskBase::GetRoleTask() const {
    return {};
}

void TaskBase::DynamicMainConfig(Lockstep::AssetDatabase&) {}

}  // namespace Fight
