#include "app/battle/session/GameComp.h"

#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/GameManager.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"

namespace Quen {

namespace {

// In seconds. The match waits for those who are missing, too, so both times add up.
constexpr double kPatience = 3;
constexpr float kBetweenClocks = 0.9f;

}  // namespace

void GameComp::OnUpdate() {
    // The client is null between a log-out and the next login.
    if (!GameGlobal::Client()) return;
    GameManager::Instance().Update();
    MatchManager& match = MatchManager::Instance();
    BattleRoom& room = match.Room;
    if (room.Client && room.Client->IsConnected()) room.Client->Service();
    match.CheckRun();

    if (room.ClientState() == Client_State::InGame) {
        deltaTime_ += static_cast<float>(Object().Home().Loop().FrameSeconds());
        if (deltaTime_ <= kBetweenClocks) return;
        deltaTime_ = 0;
        room.SetCustomProperties("GameStateTime", Fight::FightBase::FightStateTime().ToFloat());
    } else if (IsRoomReady()) {
        match.StartMultiGame();
    }
}

bool GameComp::IsRoomReady() {
    const BattleRoom& room = MatchManager::Instance().Room;
    const auto* const joined = room.Client ? room.Client->CurrentRoom() : nullptr;
    if (joined == nullptr) {
        waited_ = 0;
        return false;
    }
    waited_ += Object().Home().Loop().FrameSeconds();
    return room.IsReconnect() || joined->PlayerCount >= room.GetNotAICount() || waited_ >= kPatience;
}

}  // namespace Quen
