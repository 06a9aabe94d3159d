#include "gate/server/Matches.h"

#include "framework/core/util/Format.h"
#include "gate/server/Friends.h"
#include "gate/server/GameTeams.h"
#include "gate/server/MatchRooms.h"
#include "gate/server/News.h"
#include "protocol/messages/KavraResponse.schema.h"

using namespace Kavra::Data::Info;

namespace Gate::Server::Matches {

PlayerState StateOf(const Player& player) {
    if (!player.IsInGame()) return PlayerState::Offline;
    const MatchRooms& rooms = player.Lobby().Get<MatchRooms>();
    if (rooms.IsRunning(player.Id())) return PlayerState::Gameing;
    const Ref<GameTeam> team = TeamOf(player);
    const bool hasOthers = team != nullptr && team->PlayerNumMode == PlayerNumMode::MULTIPLE;
    return hasOthers || rooms.IsWaiting(player.Id()) ? PlayerState::Team : PlayerState::Empty;
}

void TellState(const Lobby& lobby, const Text& roleId) {
    if (Player* const player = lobby.Players.Find(roleId)) Friends::SetState(*player, StateOf(*player));
}

Ref<GameTeam> TeamOf(const Player& player) {
    return player.Lobby().Get<GameTeams>().Of(player.Id());
}

std::int32_t MayStart(const Player& player, const std::vector<Player*>& members, GameMode mode,
                      std::int32_t teamTemplate, Varnis::Protocol::Response& answer) {
    std::int32_t refusal = answer.CODE_OK;
    for (Player* const member : members) {
        member->Lobby().On<MatchWanted>()(*member, MatchWanted{mode, teamTemplate, refusal});
        if (refusal == answer.CODE_OK) continue;
        if (member != &player && refusal == KavraResponse::CODE_ERROR_GameCountNotEnough)
            answer.s2c_msg =
                Varnis::Format(player.Lobby().Lang(player, "{0}今天没有次数了"), member->Role->name);
        break;
    }
    return refusal;
}

}  // namespace Gate::Server::Matches
