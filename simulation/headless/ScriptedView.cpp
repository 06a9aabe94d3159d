#include "simulation/headless/ScriptedView.h"

#include <sstream>

#include "simulation/headless/MatchSetup.h"
#include "simulation/model/ViewEvents.schema.h"
#include "simulation/model/ViewEvents.schema.io.h"
#include "simulation/model/records/FramePrinter.h"

namespace Simulation {
namespace {

// The event with its plain fields, on one line. A character in it is shown by its user id alone.
template <class TEvent>
std::string TextOf(const TEvent& event) {
    std::string text(FrameEvents::GetEventType(TEvent::ID));
    FramePrinter printer;
    VisitFields(event, [&](const char* name, const auto& field) { printer.Print(name, field); });
    std::istringstream fields(printer.Text());
    for (std::string field; std::getline(fields, field);)
        if (field[0] != ' ' && field != "role") text += ' ' + field;
    if constexpr (requires { event.role; }) text += " UUID: " + std::to_string(event.role.UUID);
    return text;
}

}  // namespace

ScriptedView::ScriptedView(const Lockstep::AssetDatabase& assets, Maps maps, const InputScript& script,
                           std::ostream& lines)
    : assets_(assets),
      maps_(std::move(maps)),
      script_(script),
      lines_(lines),
      driver_([this](int round) { return ConfigOf(round); }, [this](int number) { return PlayerOf(number); }),
      Runs(definition_, assets, [this](Lockstep::LogLevel level, std::string_view text) {
          static constexpr std::string_view Levels[] = {"Debug: ", "Warning: ", "Error: "};
          Write(std::string(Levels[static_cast<int>(level)]).append(text));
      }) {
    Rules.Seed = 1;
    Rules.PlayerCount = static_cast<std::uint8_t>(script.PlayerCount());
    Rules.WaitingTime = 2;
    Rules.StartTime = 3;
    Rules.MaxTime = 120;
    Rules.LevelType = LevelType::Speed;
    Rules.GameMode = GameMode::CommonMatch;
    Rules.isNormal = true;

    Runs.Callbacks().GameStarted.Add([this](auto& game) {
        game_ = &game;
        driver_.Join(*game_);
    });
    Runs.Callbacks().GameDestroyed.Add([this](auto&) { game_ = nullptr; });
    Runs.Callbacks().PollInput.Add([this](auto& poll) {
        if (poll.Player == game_->LocalPlayers()[0]) driver_.Update(*game_);
        const ScriptedInput* const input = script_.Find(poll.Tick, poll.Player);
        if (!input) return;
        poll.Set(input->Input);
        if (input->Commands) game_->SendCommand(poll.Player, *input->Commands);
    });
    VisitEventTypes([this]<class TEvent>(std::type_identity<TEvent>) {
        Runs.Events().Of<TEvent>().Add([this](TEvent& event) {
            Write(TextOf(event));
            if constexpr (std::is_same_v<TEvent, EventRaceFinished>) WriteResults();
        });
    });
}

void ScriptedView::AddBots(int count) {
    Rules.PlayerCount = static_cast<std::uint8_t>(Rules.PlayerCount + count);
    for (int i = 0; i < count; ++i) {
        Rules.AIPlayers.push_back(
            MakePlayer(assets_, EPlayerType::AI, FirstBot + i, "Bot " + std::to_string(i + 1)));
    }
}

void ScriptedView::WriteResults() {
    const Frame& frame = *VerifiedFrame();
    std::vector<std::pair<int, int>> results;
    for (const auto [entity, role] : frame.Walk<Role>())
        results.emplace_back(frame.Global().GetPlayerRank(frame, role->UUID), role->UUID);
    std::sort(results.begin(), results.end());
    for (const auto& [rank, user] : results)
        Write("Result: user " + std::to_string(user) + ", rank " + std::to_string(rank) +
              (frame.Global().IsPassCurGround(frame, user) ? ", passed" : ""));
}

RuntimePlayer ScriptedView::PlayerOf(int number) const {
    RuntimePlayer player =
        MakePlayer(assets_, EPlayerType::Player, number + 1, "Player " + std::to_string(number));
    // A player without a line in the script only looks on.
    if (number >= script_.PlayerCount()) player.PlayerPrototype = {};
    return player;
}

RuntimeConfig ScriptedView::ConfigOf(int round) const {
    RuntimeConfig config = Rules;
    config.RoundCount = round;
    SetMap(config, assets_, *assets_.Find(maps_[round % maps_.size()].Id));
    return config;
}

Lockstep::StartParameters ScriptedView::Parameters() const {
    Lockstep::StartParameters parameters;
    parameters.RuntimeConfig = std::make_shared<RuntimeConfig>(ConfigOf(0));
    parameters.LocalPlayerCount = std::max(script_.PlayerCount(), 1);
    return parameters;
}

const Frame* ScriptedView::VerifiedFrame() const {
    return game_ ? static_cast<const Frame*>(game_->VerifiedFrame()) : nullptr;
}

void ScriptedView::Write(std::string_view line) {
    lines_ << (game_ ? game_->VerifiedFrame()->Number() : 0) << ' ' << line << '\n';
}

}  // namespace Simulation
