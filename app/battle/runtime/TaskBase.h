#pragma once

#include <map>

#include "base/events/Event.h"
#include "platform/lockstep/assets/AssetDatabase.h"
#include "simulation/model/Characters.schema.h"

namespace Fight {

// What a player has done so far, as tasks count it.
struct TaskInfo {
    float raceTime = 0;  // in seconds
    int rank = 0;
    int dieCount = 0;
    int hitDownCount = 0;
    int score = 0;
    std::map<Simulation::GTaskItemType, int> useItems;
    std::map<int, int> goods;
    bool result = false;
};

// A TaskInfo, and the type of task for which it counts.
struct LocalTaskData {
    int Type = 0;  // a GTaskType
    TaskInfo Task;
};

class TaskBase : public Varnis::ListenerOwner {
public:
    // Listens to FightBase::Inst(), which must not be null.
    TaskBase();

    // By user id; 0 stands for the player whom the camera follows. Valid until the next run.
    TaskInfo& GetTaskInfo(int userId);
    // Call it when the player whom the camera follows makes progress in a task. `parameter` tells which item
    // or goods were counted.
    void OnTaskEvent(Simulation::GTaskType type, int parameter);
    // The counters of the player whom the camera follows; empty without a match.
    Simulation::RoleTask GetRoleTask() const;

    Varnis::Event<Simulation::GTaskType, int, const TaskInfo&> LocalTaskChanged;

private:
    void OnStartGame() { taskInfos_.clear(); }
    void DynamicMainConfig(Lockstep::AssetDatabase& assets);

    std::map<int, TaskInfo> taskInfos_;
};

}  // namespace Fight
