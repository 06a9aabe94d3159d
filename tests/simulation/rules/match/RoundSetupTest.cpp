#include "simulation/rules/match/RoundSetup.h"
#include "tests/simulation/model/BattleFrame.h"

namespace Simulation::Testing {
namespace {

TEST(RoundSetup, BotsTakeWhatPeopleLeave) {
    const BattleFrame frame;
    _globals_& globals = frame->Global();
    globals.Init(*frame);
    for (const int bot : {101, 102, 103, 104}) frame->RuntimeConfig().AIPlayers.emplace_back().UserID = bot;
    int rank = 0;
    for (const int player : {104, 1, 102, 2, 101, 103}) {
        globals.RegisterPlayer(*frame, player);
        globals.PassLevel(*frame, player, ++rank, player != 102);
    }
    struct Case {
        int Players;
        std::vector<int> Bots;
    };
    for (const Case& round : {Case{8, {104, 101, 103}}, Case{4, {104, 101}}, Case{2, {}}, Case{1, {}}}) {
        std::vector<int> bots;
        for (const RuntimePlayer& bot : BotsOfNextRound(*frame, round.Players)) bots.push_back(bot.UserID);
        EXPECT_EQ(bots, round.Bots) << round.Players;
    }
}

}  // namespace
}  // namespace Simulation::Testing
