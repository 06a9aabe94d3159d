#include <algorithm>

#include "gate/server/Flags.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "protocol/messages/race/SimulationTraining.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Proto;
using Kavra::Data::Info::GameMode;
using Kavra::Data::Info::KavraResponse;
using Kavra::Data::Table::Data::QuenIntensiveTraining;

namespace Gate::Server {

namespace {

// How many trainings the player has begun today. Each kind begins as a match of curling, so they share this
// number.
constexpr std::string_view kToday = "dTrainings";

std::int32_t TriesLeft(const Player& player, const QuenIntensiveTraining& training) {
    return std::max(0, training.ChallengeTime - Flags::Get(player, kToday));
}

std::int32_t GetTrainings(Player& player, const ClientGetSimTrainInfoRequest&,
                          ClientGetSimTrainInfoResponse& answer) {
    const Lobby& lobby = player.Lobby();
    answer.SimulationTrainInfos = MakeRef<HashMap<std::int32_t, Ref<SimulationTrainInfo>>>();
    for (const auto& [id, row] : lobby.Tables().IntensiveTrainTemplate) {
        auto training = MakeRef<SimulationTrainInfo>();
        training->TemplateId = id;
        training->isOpen = std::ranges::count(*row->OpenDate, lobby.Clock.Weekday()) > 0;
        training->ChallengeTime = TriesLeft(player, *row);
        training->TimeLimit = row->TimeLimit;
        answer.SimulationTrainInfos->Put(id, training);
    }
    return OK;
}

void CheckTries(Player& player, const MatchWanted& news) {
    if (news.GameMode != GameMode::CURLING) return;
    const auto& trainings = player.Lobby().Tables().IntensiveTrainTemplate.Values();
    if (std::ranges::any_of(trainings, [&](const auto& row) { return TriesLeft(player, *row) > 0; })) return;
    news.Refusal = KavraResponse::CODE_ERROR_GameCountNotEnough;
}

void CountTry(Player& player, const RaceBegan& race) {
    if (race.GameMode == GameMode::CURLING) Flags::Add(player, kToday, 1);
}

}  // namespace

void AddTrainings(Services& services) {
    services.Handle(GetTrainings);
    services.Lobby.On<MatchWanted>().Add(CheckTries);
    services.Lobby.On<RaceBegan>().Add(CountTry);
}

}  // namespace Gate::Server
