#include "app/battle/runtime/FightModel.h"

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"

namespace Fight {

using namespace Simulation;

void FightModel::StartGame(int curGround, bool) {
    curRound_ = curGround;
}

void FightModel::ResetCamera() {}

void FightModel::SetGameState(EGameplayState state) {
    FightStatus::Instance().FightState = state;
}

void FightModel::SetGameStateTime(float seconds) {
    FightStatus::Instance().FightStateTime = Lockstep::Fixed::FromFloat(seconds);
}

std::vector<int> FightModel::GetPassPlayerId(int) const {
    return {};
}

const RuntimePlayer* FightModel::GetRuntimePlayerId(int) const {
    return nullptr;
}

void FightModel::OnCreated() {}

void FightModel::OnUpdate() {
    const std::chrono::duration<double> passed(Object().Home().Loop().FrameSeconds());
    BattleRuns::Instance().Runners().Update(std::chrono::duration_cast<std::chrono::nanoseconds>(passed));
}

void FightModel::OnGameStarted(Lockstep::Game&) {}
void FightModel::OnGameDestroyed(Lockstep::Game&) {}

}  // namespace Fight
