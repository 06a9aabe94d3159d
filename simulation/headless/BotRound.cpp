/*
 * Sets up a round with bots and people and lets the caller drive it tick by tick. Bots are part of
 * the configuration that the game starts with, while people are spawned once it is initialized.
 * Inputs from SetInput wait in tick_ until Tick simulates with them, empties the list and delivers
 * the events.
 */
#include "simulation/headless/BotRound.h"

#include <algorithm>

#include "framework/core/base/Exceptions.h"
#include "platform/lockstep/run/Callbacks.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/rules/match/FightRules.h"

namespace Simulation {

BotRound::BotRound(const Lockstep::AssetDatabase& assets, const Course& course, int bots, int people,
                   int seed, int passing, const std::shared_ptr<GMainTaskConfig>& challenge) {
    const Lockstep::AssetBase* const map = FindBattleAsset(assets, course.Map);
    if (!map) throw Varnis::ArgumentException("there is no " + std::string(course.Map));
    RuntimeConfig config;
    config.Seed = seed;
    SetMap(config, assets, *map);
    config.LevelType = course.Type;
    config.MaxTime = course.MaxTime;
    config.TargetScore = course.TargetScore;
    config.GameMode = challenge ? GameMode::PersonalChallenge : GameMode::CommonMatch;
    config.isNormal = true;
    config.PlayerCount = static_cast<std::uint8_t>(std::max(bots + people, 1));
    // Without a given number it is half the players, rounded up: 5 players give 3.
    config.MaxPassCount = static_cast<std::uint8_t>(passing > 0 ? passing : (config.PlayerCount + 1) / 2);
    for (int i = 0; i < bots; ++i) config.AIPlayers.push_back(MakePlayer(assets, EPlayerType::AI, 1 + i, ""));
    // In a ball game, people play together, and not always on the same side.
    const int side = course.Type == LevelType::Oppose ? 1 + seed % 2 : 0;
    for (int i = 0; side != 0 && i < bots; ++i) {
        // With 2 people and 4 bots, half of 6 is 3, so only the first bot joins the people. 3 -
        // side swaps 1 and 2.
        const bool isWithThem = people + i < config.PlayerCount / 2;
        config.AIPlayers[static_cast<std::size_t>(i)].teamID =
            static_cast<std::uint8_t>(isWithThem ? side : 3 - side);
    }
    // The challenge is added to the same database that the game receives, so that the reference in
    // `task` can be resolved there.
    const auto own = std::make_shared<Lockstep::AssetDatabase>(Lockstep::DatabaseKind::Dynamic);
    AssetRefGMainTaskConfig task;
    if (challenge) task = {own->Add(challenge)};
    game_ = std::make_unique<Lockstep::Game>(definition_, config, own, assets, TicksPerSecond, 0, log_);
    game_->Initialize();
    FightRules::OnPlayerConnected(Frame(), Frame().fight());
    for (int i = 0; i < people; ++i) {
        // People are numbered on from the bots: with 3 bots the first person gets 4, though the
        // player index starts at 0.
        RuntimePlayer player = MakePlayer(assets, EPlayerType::Player, 1 + bots + i, "");
        player.taskConfig = task;
        player.teamID = static_cast<std::uint8_t>(side);
        Frame().SetPlayerData(i, RuntimePlayer::ToByteArray(player));
        FightRules::SpawnPlayer(Frame(), Frame().fight(), player, EPlayerType::Player, i);
    }
}

void BotRound::SetInput(int person, const Input& input) {
    Lockstep::BitStream stream;
    Lockstep::InputPoll poll{.Game = *game_, .Player = person, .Tick = 0, .Stream = stream, .Input = {}};
    poll.Set(input);
    tick_.Inputs.push_back(poll.Input);
}

void BotRound::Tick(const Lockstep::ViewEvents& events) {
    game_->Simulate(tick_);
    // An input counts for a single tick; without a new SetInput the next tick has none.
    tick_.Inputs.clear();
    game_->DeliverEvents(events, false);
}

}  // namespace Simulation
