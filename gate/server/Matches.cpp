#include "gate/server/Matches.h"

#include "gate/server/Friends.h"
#include "gate/server/GameTeams.h"
#include "gate/server/MatchRooms.h"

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

}  // namespace Gate::Server::Matches
