#pragma once

#include <map>
#include <memory>
#include <vector>

#include "base/events/Event.h"
#include "platform/engine/scene/Space.h"
#include "simulation/model/Enumerations.schema.h"

namespace Fight {

// A step of the tutorial, as one sees it.
struct TeachShowData {
    int ID = 0;  // 0 for the main one; others stand beside it
    Simulation::TeachType Type{};
    int tableID = 0;  // its text
    std::vector<Simulation::TeachLockType> lockTypes;
    bool showEffect = false;
    int value = 0;  // the area where to go
};

struct TeachChangeData {
    int ID = 0;
    // Either may be null.
    std::shared_ptr<const TeachShowData> oldData;
    std::shared_ptr<const TeachShowData> newData;
};

// What the tutorial asks of the player now. The rules lead it; who talks tells them that he has been heard.
class TeachBase : public Varnis::ListenerOwner {
public:
    // Listens to the FightBase that there is.
    TeachBase();

    void SendCommand_NextStep();
    void OnTeachChangeEvent(int id, Simulation::TeachChangeEventType type);
    // The origin for an area that is not there.
    Engine::Vector3 AreaPos(int areaID);

    Varnis::Event<const TeachChangeData&> TeachChangedAction;

private:
    void OnStartGame();

    std::map<int, std::shared_ptr<const TeachShowData>> teachDataDic_;
};

}  // namespace Fight
