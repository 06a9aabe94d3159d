#pragma once

#include <map>
#include <memory>
#include <vector>

#include "base/events/Event.h"
#include "platform/engine/scene/Space.h"
#include "simulation/model/Enumerations.schema.h"

namespace Fight {

// What the view shows of a step of the tutorial.
struct TeachShowData {
    int ID = 0;  // 0 for the main step; others run beside it
    Simulation::TeachType Type{};
    int tableID = 0;  // the row with its text
    std::vector<Simulation::TeachLockType> lockTypes;
    bool showEffect = false;
    int value = 0;  // the id of the area to go to; 0 without one
};

struct TeachChangeData {
    int ID = 0;
    // `oldData` is null for a new step, `newData` for one that is over.
    std::shared_ptr<const TeachShowData> oldData;
    std::shared_ptr<const TeachShowData> newData;
};

// What the tutorial asks of the player now. The rules lead from step to step; SendCommand_NextStep tells them
// that the player has heard a text to its end.
class TeachBase : public Varnis::ListenerOwner {
public:
    // Listens to FightBase::Inst(), which must not be null.
    TeachBase();

    void SendCommand_NextStep();
    void OnTeachChangeEvent(int id, Simulation::TeachChangeEventType type);
    // Where an area of the tutorial is, in the world. The origin for an unknown id.
    Engine::Vector3 AreaPos(int areaID);

    Varnis::Event<const TeachChangeData&> TeachChangedAction;

private:
    void OnStartGame();

    std::map<int, std::shared_ptr<const TeachShowData>> teachDataDic_;
};

}  // namespace Fight
