#include "simulation/headless/BotRound.h"

#include "framework/core/base/Exceptions.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/rules/match/FightRules.h"

namespace Simulation {

BotRound::BotRound(const Lockstep::AssetDatabase& assets, const Course& course, int bots) {
    const Lockstep::AssetBase* const map = FindBattleAsset(assets, course.Map);
    if (!map) throw Varnis::ArgumentException("there is no " + std::string(course.Map));
    RuntimeConfig config;
    config.Seed = 7;
    SetMap(config, assets, *map);
    config.LevelType = course.Type;
    config.MaxTime = course.MaxTime;
    config.GameMode = GameMode::CommonMatch;
    config.isNormal = true;
    config.PlayerCount = static_cast<std::uint8_t>(std::max(bots, 1));
    config.MaxPassCount = static_cast<std::uint8_t>((config.PlayerCount + 1) / 2);
    for (int i = 0; i < bots; ++i) config.AIPlayers.push_back(MakePlayer(assets, EPlayerType::AI, 1 + i, ""));
    game_ = std::make_unique<Lockstep::Game>(definition_, config, nullptr, assets, TicksPerSecond, 0, log_);
    game_->Initialize();
    FightRules::OnPlayerConnected(Frame(), Frame().fight());
}

void BotRound::Tick(const Lockstep::ViewEvents& events) {
    game_->Simulate({});
    game_->DeliverEvents(events, false);
}

}  // namespace Simulation
