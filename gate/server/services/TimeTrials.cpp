#include <algorithm>

#include "gate/server/PerRole.h"
#include "gate/server/Services.h"
#include "protocol/messages/match/Matches.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Proto;

namespace Gate::Server {

namespace {

struct Run {
    std::int32_t Map;
    DateTime Began;
};
// By role. Who starts anew has given the last one up.
using Runs = PerRole<Run>;

enum Title : std::int32_t { OwnRecord, BestOfAll, Neither };

bool IsRecordOf(const Player& player, std::int32_t map, std::int64_t time) {
    const std::int64_t* const best = player.Get<QuenRaceInfo>().TimeTrial->TimeTrialResult->Find(map);
    return best == nullptr || time < *best;
}

Title TitleOf(const Player& player, std::int32_t map, std::int64_t time) {
    const auto everybody = player.Lobby().Players.All();
    if (std::ranges::all_of(everybody, [&](const Player* other) { return IsRecordOf(*other, map, time); }))
        return BestOfAll;
    return IsRecordOf(player, map, time) ? OwnRecord : Neither;
}

// The server has its own watch. Stories tell only their end, and have no time.
std::int32_t PlayAlone(Player& player, const Match_ClientSingleGameRequest& request,
                       Match_ClientSingleGameResponse& answer) {
    Lobby& lobby = player.Lobby();
    if (lobby.Tables().GetMapTemplate(request.MapId) == nullptr) return answer.CODE_ERROR;
    Runs& runs = lobby.Get<Runs>();
    if (request.IsStart) {
        runs[player.Id()] = {request.MapId, lobby.Clock.Now()};
        return OK;
    }
    const auto run = runs.extract(player.Id());
    answer.TitleIndex = Neither;
    if (run && run.mapped().Map == request.MapId) {
        const TimeSpan time = lobby.Clock.Now() - run.mapped().Began;
        answer.CostTime = std::max<std::int64_t>(time.Ticks() / TimeSpan::TicksPerMillisecond, 1);
        answer.TitleIndex = TitleOf(player, request.MapId, answer.CostTime);
    }
    lobby.On<SingleGameOver>()(player, SingleGameOver{request.MapId, answer.CostTime});
    return OK;
}

}  // namespace

void AddTimeTrials(Services& services) {
    services.Handle(PlayAlone);
}

}  // namespace Gate::Server
