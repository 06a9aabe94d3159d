#include "app/game/JudgedRooms.h"

#include <future>

#include "app/battle/session/DigitId.h"
#include "app/core/GameGlobal.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "gate/server/News.h"
#include "gate/server/Referees.h"
#include "gate/server/Skills.h"
#include "simulation/model/text/BattleData.h"

namespace Quen {

using namespace Gate::Server;
using Varnis::Rooms::Admission;
using Varnis::Rooms::Referee;

Varnis::Rooms::HostSettings JudgedRooms(std::function<LobbyServer&()> lobby) {
    const auto admit = [](const Varnis::Rooms::Entry& entry, auto answer) {
        const bool isOwn = entry.Nickname.starts_with(GameGlobal::CharacterModule()->GetRoleId().View());
        answer(isOwn ? Admission{.Id = OwnDigitId()} : Admission{.LooksOn = true});
    };
    const auto findReferee = [lobby = std::move(lobby)](const std::string&, auto answer) {
        const Varnis::Text id = GameGlobal::CharacterModule()->GetRoleId();
        std::promise<std::shared_ptr<Referee>> referee;
        lobby().WithPlayers([&](Players& players) {
            const auto hear = [&players, id](std::int32_t, const RoundPlayed& round) {
                if (Player* const player = players.Find(id))
                    players.Lobby().On<RoundPlayed>()(*player, round);
            };
            players.Lobby().Get<Referees>().Send(
                {.Room = GameGlobal::GameDataModule()->GameMatchRoom,
                 .Skills = {{OwnDigitId(), Skills::InRace(*players.Find(id))}}},
                hear, [&referee](auto sent) { referee.set_value(sent); });
        });
        answer(referee.get_future().get());
    };
    return {.Owner = admit,
            .FindReferee = findReferee,
            .Data = Simulation::DigestOf(Simulation::LoadBattleFiles("data/battle"))};
}

}  // namespace Quen
