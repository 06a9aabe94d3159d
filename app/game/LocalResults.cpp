#include "app/game/LocalResults.h"

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/BattleWay.h"
#include "app/battle/session/DigitId.h"
#include "client/rounds/Rounds.h"
#include "gate/server/News.h"
#include "simulation/model/ViewEvents.schema.h"

namespace Quen {

using Fight::BattleRuns;

LocalResults::LocalResults(Gate::Server::LobbyServer& lobby)
    : lobby_(lobby),
      passes_(BattleRuns::Instance().Runners().Events().Of<Simulation::EventPlayerSuccess>().Subscribe(
          [this](const Simulation::EventPlayerSuccess& event) { Tell(event.UUID, true); })),
      fails_(BattleRuns::Instance().Runners().Events().Of<Simulation::EventPlayerFail>().Subscribe(
          [this](const Simulation::EventPlayerFail& event) { Tell(event.UUID, false); })) {}

void LocalResults::Tell(std::int32_t player, bool isPassed) {
    if (player != OwnDigitId() || BattleWay::Instance().IsAlone()) return;
    const Simulation::Frame& frame = *Fight::FightBase::VerifiedFrame();
    const Simulation::RuntimeConfig& round = frame.RuntimeConfig();
    const int rank = Kavra::Rounds::PlaceOf(round, frame.Global().GetPlayerRank(frame, player), isPassed);
    const Gate::Server::RoundPlayed news{round.RoundCount, rank, isPassed && rank <= round.MaxPassCount};
    lobby_.WithPlayers([&](const Gate::Server::Players& players) {
        for (Gate::Server::Player* const one : players.All())
            if (ToDigitId(one->Role->digitID) == player)
                players.Lobby().On<Gate::Server::RoundPlayed>()(*one, news);
    });
}

}  // namespace Quen
