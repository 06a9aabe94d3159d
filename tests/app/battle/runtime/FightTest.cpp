#include <algorithm>

#include "tests/app/battle/runtime/LocalMatch.h"

namespace Fight {
namespace {

using namespace Simulation;
using namespace std::chrono_literals;

class FightTest : public LocalMatch {};

TEST_F(FightTest, FollowsTheOwnRunnerAndTellsWhereTheMatchStands) {
    Prepare("Map/MillRace/MillRace", 0, 4, LevelType::Speed);
    FightModel& model = FightModel::Instance();
    model.StartGame(0, false);
    Frame();
    ASSERT_NE(FightBase::Game(), nullptr);
    EXPECT_EQ(FightBase::FightState(), EGameplayState::None) << "no round begins before the course is there";
    for (int i = 0; i < 100; ++i) Frame();
    EXPECT_EQ(FightBase::FightState(), EGameplayState::None);

    FightController& course = AddCourse();
    EXPECT_EQ(FightBase::FightCtrl(), &course);
    Until(EGameplayState::Waiting);
    Until([&] { return course.LocalRole() != nullptr; });
    EXPECT_TRUE(course.IsJoin());
    EXPECT_EQ(course.LocalRole()->UUID, Self);
    EXPECT_EQ(course.curLookUUID, Self);
    EXPECT_TRUE(course.IsLocalPlayer(course.localPlayerIndex));
    EXPECT_EQ(course.GetName(course.localPlayerIndex), "Me");
    EXPECT_EQ(course.GetPlayerRank(Self), -1);
    EXPECT_EQ(course.GetPlayerRank(12345), 0);
    EXPECT_EQ(course.RefreshNoPassPlayerRef().size(), 5u);
    ASSERT_NE(model.GetRuntimePlayerId(FirstBot + 2), nullptr);
    EXPECT_EQ(model.GetRuntimePlayerId(FirstBot + 2)->Nickname, "Bot 2");
    EXPECT_EQ(model.GetRuntimePlayerId(12345), nullptr);
    EXPECT_EQ(errors, std::vector<std::string>());
}

}  // namespace
}  // namespace Fight
