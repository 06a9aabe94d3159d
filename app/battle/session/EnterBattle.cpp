#include "app/battle/session/EnterBattle.h"

#include <algorithm>

#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/ui/Utilities.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameTeamModule.h"

namespace Quen {

using Varnis::Task;

namespace {

// Seconds to wait, so that the room exists when others join it.
constexpr float kHeadStart = 1.5f;

// While the line was dead, the player may have chosen another game than the one that has been found.
void ChooseWhatWasFound(const GameGlobal::KavraClient& client) {
    const auto& team = client.GameTeamModule->GameTeam();
    const auto isOfTeam = [&](const auto& member) { return member->GameTeamId == team->Teamid; };
    // A training has a team of its own kind.
    if (!team || std::ranges::none_of(*client.GameDataModule->GameMatchRoom->GameMembers, isOfTeam)) return;
    client.GameDataModule->Choose(team->GameMode, team->PlayerNumMode, team->GameTeamTemplateId);
}

Task<> Enter(bool waits, void (BattleRoom::*enter)()) {
    const auto client = GameGlobal::Client();
    const auto room = client->GameDataModule->GameMatchRoom;
    const Varnis::Text session = client->SessionToken();
    if (waits) co_await Utilities::Delay(kHeadStart);
    // Whoever was cut off is called again after his login, and would be refused before.
    const bool wasCutOff = !client->GameSession().IsHandshake() || client->SessionToken() != session;
    // The player may have left the match room meanwhile.
    const auto& now = client->GameDataModule->GameMatchRoom;
    if (client != GameGlobal::Client() || wasCutOff || !now || now->RoomId != room->RoomId) co_return;
    ChooseWhatWasFound(*client);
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
