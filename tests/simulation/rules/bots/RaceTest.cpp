/*
 * Plays rounds in which bots are the only runners, and checks that they finish, where they end up,
 * that ticks take no new memory and that a loaded game goes on identically. The fixture fills
 * Config first; a test may trim it, and then Start builds the game, initializes it and connects
 * the players. Tick advances one step without input and passes its events on to Events. Error
 * lines of the log gather in Errors, which has to be empty when the fixture goes away.
 */
#include <cmath>
#include <gtest/gtest.h>
#include <set>

#include "platform/lockstep/run/Game.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/obstacles/RulesDefinition.h"
#include "simulation/rules/characters/RoleFlags.h"
#include "simulation/rules/match/FightRules.h"
#include "tests/base/events/CountedNew.h"

namespace Simulation {
namespace {

// 32 bots race over a course without traps.
class BotRace : public testing::Test {
protected:
    BotRace() {
        Config.Seed = 7;
        Config.Map = {Assets.Find("battle/Map/Promenade/Promenade")->Guid};
        Config.MapSetting = {Assets.Find("battle/Map/Promenade/Promenade_setting")->Guid};
        Config.LevelType = LevelType::Speed;
        Config.isNormal = true;
        Config.PlayerCount = 32;
        for (int i = 0; i < 32; ++i) {
            RuntimePlayer& bot = Config.AIPlayers.emplace_back();
            bot.UserID = 100 + i;
            bot.PlayerPrototype = {Assets.Find("battle/Character/PlayerCharacter|EntityPrototype")->Guid};
        }
    }
    // The games are locals of the test bodies and are gone by now, so errors logged while they are
    // destroyed count as well.
    ~BotRace() override { EXPECT_EQ(Errors, ""); }

    std::unique_ptr<Lockstep::Game> Make(int ticksPerSecond = 30) const {
        return std::make_unique<Lockstep::Game>(Definition, Config, nullptr, Assets, ticksPerSecond, 0, Log);
    }
    // Config needs its final values before this call, because the number of bots is compared with
    // Config.AIPlayers: 3 entries there have to give 3 Bot components.
    std::unique_ptr<Lockstep::Game> Start(int ticksPerSecond = 30) const {
        std::unique_ptr<Lockstep::Game> game = Make(ticksPerSecond);
        game->Initialize();
        Frame& frame = FrameOf(*game);
        FightRules::OnPlayerConnected(frame, frame.fight());
        EXPECT_EQ(frame.Count<Bot>(), std::ssize(Config.AIPlayers));
        return game;
    }
    void Tick(Lockstep::Game& game) {
        game.Simulate({});
        const bool ended = false;
        game.DeliverEvents(Events, ended);
    }
    static Frame& FrameOf(Lockstep::Game& game) { return static_cast<Frame&>(game.Frame()); }

    const Lockstep::AssetDatabase Assets = LoadBattleData("data/battle");
    const RulesDefinition Definition{"."};
    RuntimeConfig Config;
    std::string Errors;
    // Writes into Errors and is handed to Events, so it is declared between the two. The limit is
    // tested before appending: the text can pass 2000 characters by one line and then stops
    // growing.
    const Lockstep::LogSink Log = [this](Lockstep::LogLevel level, std::string_view line) {
        if (level == Lockstep::LogLevel::Error && Errors.size() < 2000) Errors.append(line) += '\n';
    };
    Lockstep::ViewEvents Events{Log};
};

// From the start to the end of the round, with many bots behind the finish.
TEST_F(BotRace, EverybodyArrivesWithoutNewMemory) {
    // A counter stuck at 0 would let the comparisons below pass without proving anything.
    ASSERT_GT(CountedNew(), 0);
    // A copy, since each round overwrites Config.AIPlayers: the first leaves 2 entries there, and
    // the second needs 32 again.
    const std::vector<RuntimePlayer> everybody = Config.AIPlayers;
    // The first match allocates memory that the process keeps for all matches, so it is a small one.
    for (const auto& [count, ticksPerSecond] : {std::pair{2, 30}, {32, 30}, {32, 60}}) {
        Config.AIPlayers.assign(everybody.begin(), everybody.begin() + count);
        Config.PlayerCount = Config.MaxPassCount = static_cast<std::uint8_t>(count);
        const std::unique_ptr<Lockstep::Game> game = Start(ticksPerSecond);
        Frame& frame = FrameOf(*game);
        Tick(*game);
        const std::size_t size = frame.Heap().Bytes().size();
        int tick = 1, finished = 0;
        while (tick < 60 * ticksPerSecond && !frame.IsRoundOver()) {
            // Read before the tick, so after the loop it holds the count from before the tick that
            // ended the round. The last bot must therefore have arrived while the round was still
            // going on.
            finished = frame.fight().PassCount;
            const std::int64_t before = CountedNew();
            Tick(*game);
            ++tick;
            if (count == 32)
                ASSERT_EQ(CountedNew(), before) << tick << " of " << ticksPerSecond << " a second";
            ASSERT_EQ(frame.Heap().Bytes().size(), size) << tick << " of " << ticksPerSecond << " a second";
        }
        EXPECT_EQ(finished, count);
        EXPECT_TRUE(frame.IsRoundOver());
    }
}

TEST_F(BotRace, WhoeverArrivesWalksToAPlaceToCheer) {
    Config.AIPlayers.resize(3);
    const std::unique_ptr<Lockstep::Game> game = Start();
    Frame& frame = FrameOf(*game);
    for (int tick = 0; tick < 30 * 30; ++tick) Tick(*game);
    std::set<int> places;
    for (const auto [entity, role] : frame.Walk<Role>()) {
        EXPECT_TRUE(RoleRules::Is(*role, RoleRules::IsFinished));
        EXPECT_FALSE(RoleRules::Is(*role, RoleRules::IsCheerMoving));
        const auto& transform = frame.Get<Lockstep::Transform3D>(entity);
        EXPECT_NEAR(transform.Position.Z.ToFloat(), 68, 0.3);
        EXPECT_LT(transform.Forward().Z.ToFloat(), -0.99) << "it looks back at the course";
        const float x = transform.Position.X.ToFloat();
        // The set drops duplicates, so two bots that cheer at one place would leave fewer than
        // three entries. An x of 1.8 counts as place 2.
        places.insert(std::lround(x));
        EXPECT_NEAR(x, std::lround(x), 0.3);
    }
    EXPECT_EQ(places, (std::set{-2, 0, 2}));
}

TEST_F(BotRace, GoesOnAlikeFromASnapshot) {
    const std::unique_ptr<Lockstep::Game> game = Start(), late = Make();
    for (int tick = 0; tick < 150; ++tick) Tick(*game);
    std::vector<std::uint8_t> snapshot;
    game->Frame().Snapshot(snapshot);
    // The second game was made without Initialize, so what it goes on from comes out of the
    // snapshot, taken after 5 seconds.
    late->Load(snapshot);
    for (int tick = 0; tick < 100; ++tick) {
        Tick(*game);
        Tick(*late);
        ASSERT_EQ(game->Frame().Checksum(), late->Frame().Checksum()) << "after " << tick << " ticks";
    }
}

}  // namespace
}  // namespace Simulation
