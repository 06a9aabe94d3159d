#include "app/battle/session/MatchManager.h"

#include "app/battle/runtime/FightBase.h"

namespace Quen {

using Varnis::Rooms::Property;

MatchManager::MatchManager() : config_(std::make_shared<Simulation::RuntimeConfig>()) {}
MatchManager::~MatchManager() = default;

void MatchManager::Init() {}

void MatchManager::OpConnect(std::function<void()>, const std::string&) {}
void MatchManager::OpCreateRoom() {}
void MatchManager::OpJoinRoom() {}
void MatchManager::OpLeaveRoom() {}
void MatchManager::SetCustomProperties(const std::string&, const Property&) {}
const Property* MatchManager::GetCustonProperties(const std::string&) const {
    return nullptr;
}
int MatchManager::GetNotAICount() const {
    return 0;
}

void MatchManager::InitConfig() {}
void MatchManager::StartMultiGame() {}
void MatchManager::StartSingleGame(int, std::function<void()>, MatchState) {}
void MatchManager::OnRoundOver() {}

std::vector<int> MatchManager::GetPassPlayer() const {
    return {};
}
bool MatchManager::IsSuccess(int) const {
    return false;
}
int MatchManager::GetIntegralScore() const {
    return 0;
}
MatchManager::StoryResult MatchManager::GetStoryCompleteCond() {
    return {};
}
bool MatchManager::IsCondCompleted(int) const {
    return false;
}

bool MatchManager::IsRoundRunning() {
    return Fight::FightBase::FightState() == Simulation::EGameplayState::InProgress;
}
Engine::Handle<Engine::Camera> MatchManager::Camera() {
    return nullptr;
}

}  // namespace Quen
