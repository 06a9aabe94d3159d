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

// The same, with the task that it counts for.
struct LocalTaskData {
    int Type = 0;  // a GTaskType
    TaskInfo Task;
};

class TaskBase : public Varnis::ListenerOwner {
public:
    // Listens to the FightBase that there is.
    TaskBase();

    // 0 for the player whom the camera follows. Good until the next run.
    TaskInfo& GetTaskInfo(int uuid);
    // He has got on with one of his tasks.
    void OnTaskEvent(Simulation::GTaskType type, int parameter);
    // That of the same player; empty without one.
    Simulation::RoleTask GetRoleTask() const;

    Varnis::Event<Simulation::GTaskType, int, const TaskInfo&> LocalTaskChanged;

private:
    void OnStartGame() { taskInfos_.clear(); }
    void DynamicMainConfig(Lockstep::AssetDatabase& assets);

    std::map<int, TaskInfo> taskInfos_;
};

}  // namespace Fight
