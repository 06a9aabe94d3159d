#include "gate/server/PlayerSession.h"

#include <algorithm>
#include <utility>

#include "gate/server/Absences.h"
#include "gate/server/News.h"

namespace Gate::Server {

void PlayerSession::Enter(Player& player) {
    if (player.session_ != nullptr) player.session_->Leave();
    player.Lobby().Get<Absences>().End(player, Client);
    player_ = &player;
    player.session_ = this;
    connection_.Trust();
    player.PushRole({RoleChangeField::All});
    player.Lobby().On<EnteredGame>()(player, EnteredGame{});
}

void PlayerSession::Pay(std::chrono::duration<double> work) {
    Account.Work.Spend(work.count());
    if (std::exchange(isHeard_, false)) Account.Heard.Spend(1);
    connection_.PauseUntil(std::max(Account.Work.FreeAt(), Account.Heard.FreeAt()));
}

void PlayerSession::Leave() {
    Player* const player = player_;
    Detach();
    if (player == nullptr) return;
    player->Lobby().On<LeftGame>()(*player, LeftGame{});
    player->Lobby().Get<Absences>().Begin(*player);
}

void PlayerSession::Detach() {
    if (player_ != nullptr) player_->session_ = nullptr;
    player_ = nullptr;
}

}  // namespace Gate::Server
