#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

class MatchManagerTest : public BattleEvening {};

TEST_F(MatchManagerTest, ThreeRoundsLeadToTheChampion) {
    LookForMatch();
    for (int round = 0; round < 3; ++round) {
        SCOPED_TRACE(round);
        PassUntil([&] {
            return GameManager::Instance().CurGroundCount == round && State() == EGameplayState::InProgress;
        });
        EXPECT_TRUE(Fight::FightBase::FightCtrl());
        EXPECT_EQ(exits, 0);
    }
    PassUntil([&] { return exits == 1; });
    EXPECT_TRUE(IsOnTop(UITag::GameChampion));
    EXPECT_TRUE(GameManager::Instance().ChampionRuntimePlayer);
}

}  // namespace
}  // namespace Quen
