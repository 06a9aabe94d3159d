#include "app/battle/runtime/TeachBase.h"

#include "app/battle/runtime/FightBase.h"

namespace Fight {

TeachBase::TeachBase() {
    FightBase::Inst()->GameStartAction.Add<&TeachBase::OnStartGame>(this);
}

void TeachBase::SendCommand_NextStep() {}

void TeachBase::OnTeachChangeEvent(int, Simulation::TeachChangeEventType) {}

Engine::Vector3 TeachBase::AreaPos(int) {
    return {};
}

void TeachBase::OnStartGame() {
    teachDataDic_.clear();
}

}  // namespace Fight
