#include <algorithm>

#include "gate/server/Flags.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "protocol/messages/race/SimulationTraining.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Proto;

namespace Gate::Server {

namespace {

// Whatever is practised begins as a match of curling, so all trainings share this number.
constexpr std::string_view kToday = "dTrainings";

std::int32_t GetTrainings(Player& player, const ClientGetSimTrainInfoRequest&,
                          ClientGetSimTrainInfoResponse& answer) {
    const Lobby& lobby = player.Lobby();
    answer.SimulationTrainInfos = MakeRef<HashMap<std::int32_t, Ref<SimulationTrainInfo>>>();
    for (const auto& [id, row] : lobby.Tables().IntensiveTrainTemplate) {
        auto training = MakeRef<SimulationTrainInfo>();
        training->TemplateId = id;
        training->isOpen = std::ranges::count(*row->OpenDate, lobby.Clock.Weekday()) > 0;
        training->ChallengeTime = std::max(0, row->ChallengeTime - Flags::Get(player, kToday));
        training->TimeLimit = row->TimeLimit;
        answer.SimulationTrainInfos->Put(id, training);
    }
    return OK;
}

}  // namespace

void AddTrainings(Services& services) {
    services.Handle(GetTrainings);
    services.Lobby.On<RaceOver>().Add([](Player& player, const RaceOver& news) {
        if (news.Race.GameMode == Kavra::Data::Info::GameMode::CURLING) Flags::Add(player, kToday, 1);
    });
}

}  // namespace Gate::Server
