#include <algorithm>

#include "gate/server/Courses.h"
#include "gate/server/PerRole.h"
#include "gate/server/Services.h"
#include "protocol/messages/match/Matches.schema.h"
#include "tables/sheets/TimeToGo.h"

using namespace Varnis;
using namespace Kavra::Data::Proto;

namespace Gate::Server {

namespace {

struct Run {
    std::int32_t Map;
    DateTime Began;
};
// The run of each player. A player who starts anew gives up the last one.
using Runs = PerRole<Run>;

enum Title : std::int32_t { OwnRecord, BestOfAll, Neither };

// In milliseconds; 0 without a time.
std::int64_t BestOf(const Player& player, std::int32_t map) {
    return player.Look<QuenRaceInfo>().TimeTrial->TimeTrialResult->Get(map);
}

Title TitleOf(const Player& player, std::int32_t map, std::int64_t bestBefore) {
    const std::int64_t best = BestOf(player, map);
    if (best == bestBefore) return Neither;
    const bool isFirst = std::ranges::all_of(player.Lobby().Players.All(), [&](const Player* other) {
        const std::int64_t its = BestOf(*other, map);
        return other == &player || its == 0 || best < its;
    });
    return isFirst ? BestOfAll : OwnRecord;
}

// In milliseconds. The server measures the time as well, and the longer one counts. 0 for a time in which
// nobody can reach the finish.
std::int64_t TimeOf(Lobby& lobby, const Run& run, std::int64_t reported) {
    const auto map = lobby.Tables().GetMapTemplate(run.Map);
    const TimeSpan passed =
        lobby.Clock.Now() - run.Began - TimeSpan::FromSeconds(Kavra::Data::TimeToGo(*map));
    const std::int64_t measured = passed.Ticks() / TimeSpan::TicksPerMillisecond;
    return lobby.Get<Courses>().CanTake(*map, measured) ? std::max(measured, reported) : 0;
}

// Stories only report their end, without a time, so they never end a trial that was left on the same course.
std::int32_t PlayAlone(Player& player, const Match_ClientSingleGameRequest& request,
                       Match_ClientSingleGameResponse& answer) {
    Lobby& lobby = player.Lobby();
    if (lobby.Tables().GetMapTemplate(request.MapId) == nullptr) return answer.CODE_ERROR;
    Runs& runs = lobby.Get<Runs>();
    answer.TitleIndex = Neither;
    if (request.IsStart) {
        lobby.Get<Courses>();  // begins to read them, for the end
        runs[player.Id()] = {request.MapId, lobby.Clock.Now()};
        return OK;
    }
    if (request.Time > 0)
        if (const auto run = runs.extract(player.Id()); run && run.mapped().Map == request.MapId)
            answer.CostTime = TimeOf(lobby, run.mapped(), request.Time);
    const std::int64_t best = BestOf(player, request.MapId);
    lobby.On<SingleGameOver>()(player, SingleGameOver{request.MapId, answer.CostTime});
    answer.TitleIndex = TitleOf(player, request.MapId, best);
    return OK;
}

}  // namespace

void AddTimeTrials(Services& services) {
    services.Handle(PlayAlone);
}

}  // namespace Gate::Server
