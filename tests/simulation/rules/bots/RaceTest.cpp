#include <gtest/gtest.h>

#include "platform/lockstep/run/Game.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/rules/RulesDefinition.h"
#include "simulation/rules/characters/RoleFlags.h"
#include "simulation/rules/match/FightRules.h"

namespace Simulation {
namespace {

// Without traps on their way, all bots arrive.
TEST(BotRace, EverybodyFinishes) {
    const Lockstep::AssetDatabase assets = LoadBattleData("data/battle");
    RuntimeConfig config;
    config.Seed = 7;
    config.Map = {assets.Find("battle/Map/Promenade/Promenade")->Guid};
    config.MapSetting = {assets.Find("battle/Map/Promenade/Promenade_setting")->Guid};
    config.LevelType = LevelType::Speed;
    config.isNormal = true;
    config.PlayerCount = 32;
    for (int i = 0; i < 32; ++i) {
        RuntimePlayer& bot = config.AIPlayers.emplace_back();
        bot.UserID = 100 + i;
        bot.PlayerPrototype = {assets.Find("battle/Character/PlayerCharacter|EntityPrototype")->Guid};
    }
    std::string errors;
    const Lockstep::LogSink log = [&](Lockstep::LogLevel level, std::string_view line) {
        if (level == Lockstep::LogLevel::Error && errors.size() < 2000) errors.append(line) += '\n';
    };
    const RulesDefinition definition(".");
    Lockstep::Game game(definition, config, nullptr, assets, 30, 0, log);
    game.Initialize();
    auto& frame = static_cast<Frame&>(game.Frame());
    FightRules::OnPlayerConnected(frame, frame.fight());

    const auto countFinished = [&] {
        int finished = 0;
        for (const auto [entity, role] : frame.Walk<Role>())
            finished += RoleRules::Is(*role, RoleRules::IsFinished);
        return finished;
    };
    EXPECT_EQ(frame.Count<Bot>(), 32);
    Lockstep::EventSubscriptions subscriptions(log);
    const bool ended = false;
    int ticks = 0;
    for (; ticks < 90 * 30 && countFinished() < 32; ++ticks) {
        game.Simulate({});
        game.DeliverEvents(subscriptions, ended);
    }
    EXPECT_EQ(countFinished(), 32) << "after " << ticks / 30 << " seconds";
    for (const auto [entity, role] : frame.Walk<Role>())
        if (!RoleRules::Is(*role, RoleRules::IsFinished)) {
            const Lockstep::FixedVector3& position = frame.Get<Lockstep::Transform3D>(entity).Position;
            const Lockstep::FixedVector3& next = frame.Get<Bot>(entity).NextPos;
            ADD_FAILURE() << role->UUID << " at " << position.X.ToFloat() << ' ' << position.Y.ToFloat()
                          << ' ' << position.Z.ToFloat() << " on its way to " << next.X.ToFloat() << ' '
                          << next.Z.ToFloat();
        }
    EXPECT_EQ(errors, "");
}

}  // namespace
}  // namespace Simulation
