#include "app/battle/runtime/SkillBase.h"
#include "app/battle/runtime/TaskBase.h"
#include "tests/app/battle/runtime/LocalMatch.h"

namespace Fight {
namespace {

using namespace Simulation;
using namespace std::chrono_literals;

constexpr std::string_view Promenade = "Map/Promenade/Promenade";

class FightTest : public LocalMatch {
protected:
    FightModel& model = FightModel::Instance();
};

TEST_F(FightTest, FollowsTheOwnRunnerAndTellsWhereTheMatchStands) {
    Prepare("Map/MillRace/MillRace", 0, 4, LevelType::Speed);
    model.StartGame(0, false);
    for (int i = 0; i < 100; ++i) Frame();
    ASSERT_NE(FightBase::Game(), nullptr);
    EXPECT_EQ(FightBase::FightState(), EGameplayState::None) << "no round begins before the course is there";

    FightController& course = AddCourse();
    EXPECT_EQ(FightBase::FightCtrl(), &course);
    Until(EGameplayState::Waiting);
    Until([&] { return course.LocalRole() != nullptr; });
    EXPECT_TRUE(course.IsJoin());
    EXPECT_EQ(course.LocalRole()->UUID, Self);
    EXPECT_EQ(course.curLookUUID, Self);
    EXPECT_EQ(course.Standings.GetName(course.localPlayerIndex), "Me");
    EXPECT_EQ(course.Standings.GetPlayerRank(Self), -1);
    EXPECT_EQ(course.Standings.GetPlayerRank(12345), 0);
    EXPECT_EQ(course.Standings.RefreshNoPassPlayerRef().size(), 5u);
    ASSERT_NE(model.GetRuntimePlayerId(FirstBot + 2), nullptr);
    EXPECT_EQ(model.GetRuntimePlayerId(FirstBot + 2)->Nickname, "Bot 2");
    EXPECT_EQ(model.GetRuntimePlayerId(12345), nullptr);

    course.SetLookPlayer(course.Standings.GetPlayerRefByUserId(FirstBot));
    EXPECT_EQ(course.curLookUUID, FirstBot);
    EXPECT_FALSE(course.IsLocalPlayer(course.localPlayerIndex)) << "the watched player is meant";
    course.SetLookLocalPlayer();
    EXPECT_EQ(course.curLookUUID, Self);

    const std::uint64_t before = Now().Checksum();
    model.SetGameState(EGameplayState::Finished);
    EXPECT_EQ(FightBase::FightState(), EGameplayState::Finished);
    EXPECT_EQ(Now().Checksum(), before);
    runs.Runners().ShutdownAll();
    EXPECT_EQ(FightBase::Game(), nullptr);
    EXPECT_EQ(FightBase::FightState(), EGameplayState::None);
    Frame();
    EXPECT_EQ(course.Standings.GetName(0), "");
    EXPECT_EQ(course.Standings.GetTeamIndex(), -1);
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(FightTest, WhoeverIsOutWatchesTheNextRoundAndStillOpensIt) {
    Prepare(Promenade, 0, 4, LevelType::Speed);
    fight.FightInfo.RuntimeConfig->MaxPassCount = 2;
    model.StartGame(0, false);
    FightController& first = AddCourse();
    Until([&] { return first.Standings.ShowRandNum() == 1; });
    EXPECT_EQ(first.Standings.RefreshNoPassPlayerRef().size(), 4u);
    Until(EGameplayState::Finished);
    EXPECT_TRUE(first.Standings.RefreshNoPassPlayerRef().empty()) << "who has lost runs no more";
    EXPECT_FALSE(first.Standings.IsPassPlayer(Self));
    Until(EGameplayState::None);

    const std::vector<int> passed = model.GetPassPlayerId(0);
    ASSERT_EQ(passed.size(), 2u);
    std::vector<RuntimePlayer> bots;
    for (const int id : passed) bots.push_back(*model.GetRuntimePlayerId(id));
    first.Object().Destroy();
    Prepare("Map/MillRace/MillRace", 1, 1, LevelType::Speed);
    fight.FightInfo.RuntimeConfig->AIPlayers = bots;
    const Lockstep::Game* const game = FightBase::Game();
    model.StartGame(1, false);
    EXPECT_EQ(FightBase::Game(), game) << "the run goes on";
    EXPECT_EQ(model.GetPassPlayerId(0), passed);
    FightController& second = AddCourse();
    Until(EGameplayState::InProgress);
    EXPECT_FALSE(second.IsJoin());
    EXPECT_NE(second.curLookUUID, Self);
    EXPECT_TRUE(std::ranges::count(passed, second.curLookUUID));
    EXPECT_NE(second.LocalRole(), nullptr);
    EXPECT_EQ(second.Standings.RefreshNoPassPlayerRef().size(), 2u);
    EXPECT_FALSE(second.Standings.IsTeammate(passed[0]));
    EXPECT_EQ(Now().RuntimeConfig().Map.Id, runs.GetDetsimAsset("Map/MillRace/MillRace")->Guid);
    EXPECT_NE(model.GetRuntimePlayerId(FirstBot), nullptr) << "also of those who are out";
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(FightTest, FiguresThatCannotBeMadeHoldNobodyUp) {
    FightController& course = AddCourse();
    const ObjectHandle figure = application.Scenes().Create("Figure");
    std::vector<int> arrived;
    for (const int skin : {1, 2, 3})
        course.Figures.AddLoadMod(
            skin,
            [&, skin](const ObjectHandle& made) {
                EXPECT_EQ(made, figure);
                arrived.push_back(skin);
            },
            0);
    const auto answer = [&](const ObjectHandle& with) {
        Frame();
        const auto call = fight.wardrobe.answers.back();
        call(with);
    };
    answer(nullptr);
    answer(figure);
    Frame();
    Frame();
    EXPECT_EQ(fight.wardrobe.asked, (std::vector{1, 2, 3})) << "one after the other";
    answer(figure);
    Frame();
    EXPECT_EQ(fight.wardrobe.asked.size(), 3u) << "not in each frame";
    Frame(1s);
    answer(figure);
    EXPECT_EQ(fight.wardrobe.asked, (std::vector{1, 2, 3, 1}));
    EXPECT_EQ(arrived, (std::vector{2, 3, 1}));

    course.Figures.AddLoadMod(
        4, [](const ObjectHandle&) { FAIL() << "the course has gone"; }, 0);
    Frame();
    course.Object().Destroy();
    fight.wardrobe.answers.back()(figure);
    EXPECT_FALSE(figure) << "it would stay behind";
}

TEST_F(FightTest, ThePlayersOwnFigureComesFirst) {
    FightController& course = AddCourse();
    course.localPlayerIndex = 2;
    for (const int player : {0, 1, 2, 3})
        course.Figures.AddLoadMod(
            player, [](const ObjectHandle&) {}, player);
    Frame();
    EXPECT_EQ(fight.wardrobe.asked, std::vector{2});
}

TEST_F(FightTest, TellsWhatAWatchedRunnerHasDoneForHisTask) {
    Prepare(Promenade, 0, 1, LevelType::Speed);
    auto tasks = std::make_shared<GMainTaskConfig>();
    GTC_Base time;
    time.As<GTC_PassTime>().minTime = 60;
    tasks->mainTasks = {time};
    fight.FightInfo.maiTaskConfig = tasks;
    std::vector<GTaskType> changes;
    fight.Task().LocalTaskChanged.Add([&](GTaskType type, int, const TaskInfo&) { changes.push_back(type); });
    LetPlay();
    model.StartGame(0, false);
    FightController& course = AddCourse();
    Until([&] { return course.Standings.IsPassPlayer(Self); });
    Frame(100ms);
    EXPECT_TRUE(std::ranges::count(changes, GTaskType::Result));
    const TaskInfo& info = fight.Task().GetTaskInfo(0);
    EXPECT_EQ(&info, &fight.Task().GetTaskInfo(Self));
    EXPECT_TRUE(info.result);
    EXPECT_EQ(info.rank, course.Standings.GetPlayerRank(Self));
    EXPECT_NEAR(info.raceTime, Now().Global().ProgressTime.ToFloat(), 0.5f);

    const TaskInfo before = info;
    fight.Task().OnTaskEvent(GTaskType::LiveTime, 0);
    EXPECT_EQ(changes.back(), GTaskType::LiveTime);
    EXPECT_EQ(info.raceTime, before.raceTime);
}

}  // namespace
}  // namespace Fight
