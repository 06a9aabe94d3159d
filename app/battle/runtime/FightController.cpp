#include "app/battle/runtime/FightController.h"

namespace Fight {

using namespace Simulation;

void FightController::SetLookPlayer(int playerRef) {
    curLookPlayerIndex = playerRef;
}
void FightController::SetLookLocalPlayer() {}
const Role* FightController::LocalRole() const {
    return nullptr;
}

int FightController::ShowRandNum() const {
    return 0;
}
std::vector<TeamScoreData> FightController::GetTeamScores() const {
    return {};
}
int FightController::GetTeamIndex() const {
    return -1;
}
int FightController::GetPlayerRank(int) const {
    return 0;
}
bool FightController::IsPassPlayer(int) const {
    return false;
}
bool FightController::IsTeammate(int) const {
    return false;
}
const std::vector<int>& FightController::RefreshNoPassPlayerRef() {
    return noPassPlayerRef_;
}
void FightController::RemovePassPlayer(int) {}
std::string FightController::GetName(int) const {
    return {};
}
int FightController::GetPlayerRefByUserId(int) const {
    return 0;
}
Engine::Handle<Engine::Transform> FightController::GetChatTransform(int) const {
    return nullptr;
}

void FightController::AddLoadMod(int, std::function<void(ObjectHandle)>, int) {}

void FightController::CameraReturnToTarget() {}
void FightController::CameraMove(const Engine::Transform&, float) {}
void FightController::PlayFreeCamera() {}
void FightController::StopFreeCamera() {}
void FightController::StopFreeCameraImmediately() {}
void FightController::ChangeCameraUpdateState(bool) {}
void FightController::LockCameraInput(bool) {}
void FightController::RefreshCameraControlSetting(float) {}
void FightController::LookAtPlayer(int) {}
void FightController::StopLookAtPlayer() {}
void FightController::OnRaceStarted() {}

void FightController::OnCreated() {}
void FightController::OnUpdate() {}
void FightController::OnDestroyed() {}

}  // namespace Fight
