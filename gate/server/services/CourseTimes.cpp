#include <algorithm>

#include "gate/server/Courses.h"
#include "gate/server/PerRole.h"
#include "gate/server/Seasons.h"
#include "gate/server/Services.h"
#include "gate/server/Skills.h"
#include "protocol/messages/match/BattleReports.schema.h"
#include "protocol/messages/role/RoleMessages.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using namespace Kavra::Data::Proto;
using Kavra::Data::ItemSourceEnum;

namespace Gate::Server {

namespace {

// The last run of each player, by his id.
struct Runs : PerRole<SingleGameOver> {
    using PerRole::PerRole;
};

// False when the time was up before the player reached the finish, and for a time in which nobody can reach
// it.
bool HasArrived(Lobby& lobby, const SingleGameOver& run) {
    const auto map = lobby.Tables().GetMapTemplate(run.MapId);
    return map != nullptr && run.Milliseconds < map->TimeLim * 1000LL &&
           lobby.Get<Courses>().CanTake(*map, run.Milliseconds);
}

void TakeDown(Player& player, const SingleGameOver& run) {
    Lobby& lobby = player.Lobby();
    if (!HasArrived(lobby, run)) return;
    lobby.Get<Runs>().insert_or_assign(player.Id(), run);
    TimeTrialInfo& trials = *player.Get<QuenRaceInfo>().TimeTrial;
    ++trials.raceCount;
    const std::int64_t best = trials.TimeTrialResult->Get(run.MapId);
    trials.TimeTrialResult->Put(run.MapId, best == 0 ? run.Milliseconds : std::min(best, run.Milliseconds));
    // Courses that are not displayed, as the first steps, are too short to be worth anything.
    if (lobby.Tables().GetMapTemplate(run.MapId)->IsDisplay != 0)
        Bags::Give(player, Skills::Raise(player, Seasons::Prize(lobby, GameMode::TIMING, 1)),
                   ItemSourceEnum::GAME_REWARD);
    Seasons::PushProfile(player);
}

std::int32_t SelectMap(Player& player, const ClientUpdateTimingSelectedMapIdRequest& request,
                       ClientUpdateTimingSelectedMapIdResponse& answer) {
    const auto map = player.Lobby().Tables().GetMapTemplate(request.id);
    if (map == nullptr || map->IsDisplay == 0) return answer.CODE_ERROR;
    player.Get<QuenRaceInfo>().TimeTrial->selectedMapId = request.id;
    Seasons::PushProfile(player);
    return OK;
}

// Answers with the times of the course that the player has run last, as the server has measured them.
std::int32_t GetTimes(Player& player, const BattleResultRequest&, BattleResultResponse& answer) {
    const auto& runs = player.Lobby().Get<Runs>();
    const auto last = runs.find(player.Id());
    if (last == runs.end()) return answer.CODE_ERROR;
    const SingleGameOver& run = last->second;
    answer.curtime = static_cast<std::int32_t>(run.Milliseconds);
    answer.mintime =
        static_cast<std::int32_t>(player.Get<QuenRaceInfo>().TimeTrial->TimeTrialResult->Get(run.MapId));
    return OK;
}

}  // namespace

void AddCourseTimes(Services& services) {
    services.Handle(SelectMap);
    services.Handle(GetTimes);
    services.Lobby.On<SingleGameOver>().Add(TakeDown);
}

}  // namespace Gate::Server
