#include "simulation/headless/ScriptedView.h"

#include <sstream>

#include "simulation/model/ViewEvents.schema.h"
#include "simulation/model/ViewEvents.schema.io.h"
#include "simulation/model/records/FramePrinter.h"
#include "simulation/model/text/BattleData.h"

namespace Simulation {
namespace {

// The plain fields, on one line. Of records in an event the name has to do.
template <class TEvent>
std::string TextOf(const TEvent& event) {
    std::string text(FrameEvents::GetEventType(TEvent::ID));
    FramePrinter printer;
    VisitFields(event, [&](const char* name, const auto& field) { printer.Print(name, field); });
    std::istringstream fields(printer.Text());
    for (std::string field; std::getline(fields, field);)
        if (field[0] != ' ') text += ' ' + field;
    return text;
}

// Empty when there is no such asset, or one of another kind.
template <class T>
Lockstep::AssetRef<T> RefOf(const Lockstep::AssetBase* asset) {
    return {dynamic_cast<const T*>(asset) ? asset->Guid : Lockstep::AssetGuid()};
}

}  // namespace

ScriptedView::ScriptedView(const Lockstep::AssetDatabase& assets, Maps maps, const InputScript& script,
                           std::ostream& lines)
    : assets_(assets),
      maps_(std::move(maps)),
      script_(script),
      lines_(lines),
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

    Runs.Callbacks().Subscribe<Lockstep::CallbackGameStarted>(this, [this](auto& started) {
        game_ = &started.Game;
        const Frame& frame = *VerifiedFrame();
        const auto& players = game_->LocalPlayers();
        // A player whom the frame knows has been in its round before.
        entered_ = frame.RuntimeConfig().RoundCount;
        if (!players.empty() && !frame.GetPlayerData(players[0])) --entered_;
    });
    Runs.Callbacks().Subscribe<Lockstep::CallbackGameDestroyed>(this, [this](auto&) { game_ = nullptr; });
    Runs.Callbacks().Subscribe<Lockstep::CallbackPollInput>(this, [this](auto& poll) {
        if (poll.Player == game_->LocalPlayers()[0]) EnterRound();
        const ScriptedInput* const input = script_.Find(poll.Tick, poll.Player);
        if (!input) return;
        poll.Set(input->Input);
        if (input->Commands) game_->SendCommand(poll.Player, *input->Commands);
    });
    VisitEventTypes([this]<class TEvent>(std::type_identity<TEvent>) {
        Runs.Events().Subscribe<TEvent>(this, [this](TEvent& event) { Write(TextOf(event)); });
    });
}

void ScriptedView::EnterRound() {
    const Frame& frame = *VerifiedFrame();
    const bool isPlayed = frame.Global().State != EGameplayState::None;
    if (isPlayed) waitsForIt_ = false;
    const int round = frame.RuntimeConfig().RoundCount;
    if (waitsForIt_ || (isPlayed && entered_ == round)) return;
    if (entered_ == round) game_->BeginRound(ConfigOf(round + 1));
    entered_ = frame.RuntimeConfig().RoundCount;
    waitsForIt_ = true;
    for (const int number : game_->LocalPlayers()) {
        RuntimePlayer player;
        player.UserID = number + 1;
        player.PlayerType = static_cast<std::int32_t>(EPlayerType::Player);
        player.Nickname = "Player " + std::to_string(number);
        player.PlayerPrototype = RefOf<Lockstep::EntityPrototype>(
            FindBattleAsset(assets_, "Character/PlayerCharacter|EntityPrototype"));
        player.SkinId = player.UserID;
        game_->SendPlayerData(number, player);
    }
}

RuntimeConfig ScriptedView::ConfigOf(int round) const {
    RuntimeConfig config = Rules;
    config.RoundCount = round;
    config.Map = maps_[round % maps_.size()];
    config.MapSetting = RefOf<MapSetting>(assets_.Find(assets_.Find(config.Map.Id)->Path + "_setting"));
    return config;
}

Lockstep::StartParameters ScriptedView::Parameters() const {
    Lockstep::StartParameters parameters;
    parameters.RuntimeConfig = std::make_shared<RuntimeConfig>(ConfigOf(0));
    parameters.LocalPlayerCount = script_.PlayerCount();
    return parameters;
}

const Frame* ScriptedView::VerifiedFrame() const {
    return game_ ? static_cast<const Frame*>(game_->VerifiedFrame()) : nullptr;
}

void ScriptedView::Write(std::string_view line) {
    lines_ << (game_ ? game_->VerifiedFrame()->Number() : 0) << ' ' << line << '\n';
}

}  // namespace Simulation
