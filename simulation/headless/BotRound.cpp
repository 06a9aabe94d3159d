#include "simulation/headless/BotRound.h"

#include "simulation/rules/match/FightRules.h"

namespace Simulation {

BotRound::BotRound(const Lockstep::AssetDatabase& assets, const Lockstep::AssetBase& map, LevelType type,
                   int bots, const std::function<void(RuntimeConfig&)>& change) {
    RuntimeConfig config;
    config.Seed = 7;
    SetMap(config, assets, map);
    config.LevelType = type;
    config.isNormal = true;
    config.PlayerCount = config.MaxPassCount = static_cast<std::uint8_t>(std::max(bots, 1));
    for (int i = 0; i < bots; ++i) config.AIPlayers.push_back(MakePlayer(assets, EPlayerType::AI, 1 + i, ""));
    if (change) change(config);
    game_ = std::make_unique<Lockstep::Game>(definition_, config, nullptr, assets, TicksPerSecond, 0, log_);
    game_->Initialize();
    FightRules::OnPlayerConnected(Frame(), Frame().fight());
}

void BotRound::Tick() {
    game_->Simulate({});
    game_->DeliverEvents(events_, false);
}

void BotRound::Run(double seconds) {
    for (int i = 0; i < seconds * TicksPerSecond; ++i) Tick();
}

}  // namespace Simulation
