#include "app/battle/session/GameComp.h"

#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/GameManager.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"

namespace Quen {

namespace {

constexpr double kPatience = 10;
constexpr float kBetweenClocks = 0.9f;

}  // namespace

void GameComp::OnUpdate() {
    // Between two players there is none.
    if (!GameGlobal::Client()) return;
    GameManager::Instance().Update();
    MatchManager& match = MatchManager::Instance();
    if (match.Client && match.Client->IsConnected()) match.Client->Service();
    match.CheckRun();

    if (match.ClientState == Client_State::InGame) {
        deltaTime_ += static_cast<float>(Object().Home().Loop().FrameSeconds());
        if (deltaTime_ <= kBetweenClocks) return;
        deltaTime_ = 0;
        match.SetCustomProperties("GameStateTime", Fight::FightBase::FightStateTime().ToFloat());
    } else if (IsRoomReady()) {
        match.ClientState = Client_State::InGame;
        match.StartMultiGame();
    }
}

bool GameComp::IsRoomReady() {
    const MatchManager& match = MatchManager::Instance();
    const auto* const room = match.Client ? match.Client->CurrentRoom() : nullptr;
    if (room == nullptr) {
        waited_ = 0;
        return false;
    }
    waited_ += Object().Home().Loop().FrameSeconds();
    return match.IsReconnect() || room->PlayerCount >= match.GetNotAICount() || waited_ >= kPatience;
}

}  // namespace Quen
