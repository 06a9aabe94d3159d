#include "app/battle/session/EnterBattle.h"

#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/ui/Utilities.h"
#include "client/modules/GameDataModule.h"

namespace Quen {

using Varnis::Task;

namespace {

// Seconds to wait, so that the room exists when others join it.
constexpr float kHeadStart = 1.5f;

Task<> Enter(bool waits, void (BattleRoom::*enter)()) {
    const auto client = GameGlobal::Client();
    const auto room = client->GameDataModule->GameMatchRoom;
    if (waits) co_await Utilities::Delay(kHeadStart);
    // The player may have left the match room meanwhile.
    const auto& now = client->GameDataModule->GameMatchRoom;
    if (client != GameGlobal::Client() || !now || now->RoomId != room->RoomId) co_return;
    BattleRoom& battle = MatchManager::Instance().Room;
    battle.OpConnect([&battle, enter] { (battle.*enter)(); }, room->DetsimAppId.Str());
}

}  // namespace

Task<> CreateBattle() {
    const auto& room = GameGlobal::GameDataModule()->GameMatchRoom;
    if (room) co_await Enter(room->IsAllAI(), &BattleRoom::OpCreateRoom);
}

Task<> JoinBattle() {
    const auto& room = GameGlobal::GameDataModule()->GameMatchRoom;
    if (room) co_await Enter(!room->IsAllAI(), &BattleRoom::OpJoinRoom);
}

}  // namespace Quen
