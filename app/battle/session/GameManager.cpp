#include "app/battle/session/GameManager.h"

namespace Quen {

void GameManager::Init() {}
void GameManager::Update() {}
void GameManager::Reset() {}
void GameManager::SetState(Game_State) {}
void GameManager::ShowRoundResult(bool) {}
void GameManager::ResetResultTime() {}
void GameManager::PreLoadWeakOut() {}

}  // namespace Quen
