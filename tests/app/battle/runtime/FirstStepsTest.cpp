#include <algorithm>

#include "app/battle/runtime/TeachBase.h"
#include "tests/app/battle/runtime/LocalMatch.h"

namespace Fight {
namespace {

using namespace Simulation;

// The tutorial.
class FirstSteps : public LocalMatch {
protected:
    FirstSteps() {
        fight.Teach().TeachChangedAction.Add([this](const TeachChangeData& change) {
            const auto& lesson = change.newData;
            if (!lesson || (lesson->tableID == 0 && lesson->Type != TeachType::EnterArea)) return;
            if (lessons.empty() || lessons.back() != lesson->tableID) lessons.push_back(lesson->tableID);
        });
        fight.Teach().TeachChangedAction.Add([this](const TeachChangeData& change) {
            if (!change.newData || change.newData->value == 0) return;
            const Engine::Vector3 area = fight.Teach().AreaPos(change.newData->value);
            target = {Lockstep::Fixed::FromFloat(area.X), Lockstep::Fixed::FromFloat(area.Z)};
        });
    }
    FightController& Begin() {
        Prepare("Map/FirstSteps/FirstSteps", 0, 0, LevelType::Speed);
        fight.FightInfo.RuntimeConfig->MaxTime = 180;
        FightModel::Instance().StartGame(0, false);
        return AddCourse();
    }
    std::vector<int> lessons;       // by the rows of the table that tells what is said
    Lockstep::FixedVector2 target;  // where the arrow points
};

TEST_F(FirstSteps, LeadThroughAllLessonsToTheFinish) {
    LetPlay();
    const InputBase& input = fight.Input();
    FightController& course = Begin();
    Until([&] { return !lessons.empty(); });
    EXPECT_EQ(input.lockJoystickt, 0);
    EXPECT_EQ(input.LockJump, 1);
    EXPECT_EQ(fight.Teach().AreaPos(1), Engine::Vector3(0, 1, 26));
    EXPECT_EQ(fight.Teach().AreaPos(99), Engine::Vector3());
    Until([&] { return course.Standings.IsPassPlayer(Self); });
    EXPECT_EQ(lessons, (std::vector{2, 3, 4, 5, 0, 6, 7, 8}));
    for (const int lock :
         {input.lockCameraX, input.lockCameraY, input.lockJoystickt, input.LockJump, input.lockUI})
        EXPECT_EQ(lock, 0);
    EXPECT_EQ(errors, std::vector<std::string>());
}

// He jumps and dives as soon as he is told how, the latter away from the gap, and once he falls off the logs.
// At the gap he hears once more how to dive.
TEST_F(FirstSteps, BringWhoeverRunsWhereTheArrowPointsToTheFinish) {
    CoursePlayer legs;
    bool hasFallen = false;
    runs.Runners().Callbacks().PollInput.Add([&](Lockstep::InputPoll& poll) {
        Input input = legs.Play(Now(), poll.Player);
        const Teach& teach = Now().GetSingleton<Teach>();
        const auto& place = Now().Get<Lockstep::Transform3D>(teach.roleEntity).Position;
        const TeachType lesson = teach.mainTeachData.teachType;
        hasFallen |= place.Y < -1;
        if (lesson == TeachType::Jump) input.Jump = true;
        if (lesson == TeachType::Rush) input.Direction = {-1, 0};
        if (lesson == TeachType::EnterArea)
            input.Direction = (target - Lockstep::FixedVector2(place.X, place.Z)).Normalized();
        if (!hasFallen && place.X > 14) input.Direction = {0, -1};
        poll.Set(input);
    });
    const FightController& course = Begin();
    Until([&] { return course.Standings.IsPassPlayer(Self); });
    EXPECT_TRUE(hasFallen);
    EXPECT_EQ(std::ranges::count(lessons, 5), 2);
}

// He runs past the first lessons, and looks around only behind the bridge, at the side of the yard.
TEST_F(FirstSteps, LeadNobodyBackOverTheSea) {
    CoursePlayer legs;
    bool hasLooked = false, hasFallen = false;
    int tick = 0;
    runs.Runners().Callbacks().PollInput.Add([&](Lockstep::InputPoll& poll) {
        Input input = legs.Play(Now(), poll.Player);
        const Teach& teach = Now().GetSingleton<Teach>();
        const auto& place = Now().Get<Lockstep::Transform3D>(teach.roleEntity).Position;
        const TeachType lesson = teach.mainTeachData.teachType;
        ++tick;
        if (lesson == TeachType::Camera && place.X < 42) {
            const Lockstep::FixedVector2 next = place.X < 36   ? Lockstep::FixedVector2(38, 27)
                                                : place.Z < 46 ? Lockstep::FixedVector2(38, 47)
                                                               : Lockstep::FixedVector2(43, 48);
            input = {};
            input.Direction = (next - Lockstep::FixedVector2(place.X, place.Z)).Normalized();
            // Before the logs and the gap.
            const auto isNear = [&](int x) { return place.X > x && place.X < x + 1; };
            input.Jump = tick % 2 == 0 && (isNear(11) || isNear(18) || isNear(27)) &&
                         RoleRules::Is(Now().Get<Role>(teach.roleEntity), RoleRules::IsGrounded);
        } else if (lesson == TeachType::Camera) {
            hasLooked = true;
        } else if (lesson == TeachType::EnterArea) {
            input.Direction = (target - Lockstep::FixedVector2(place.X, place.Z)).Normalized();
        } else if (lesson == TeachType::Jump || lesson == TeachType::Rush) {
            input = {};
            input.Jump = tick % 2 == 0;
        }
        hasFallen |= hasLooked && place.Y < -1;
        poll.Set(input);
    });
    const FightController& course = Begin();
    Until([&] { return hasFallen || course.Standings.IsPassPlayer(Self); });
    EXPECT_TRUE(hasLooked);
    EXPECT_FALSE(hasFallen);
}

// Courses of races on which a match may have bots.
class RaceCourses : public LocalMatch, public testing::WithParamInterface<const char*> {};

TEST_P(RaceCourses, BotsArrive) {
    Prepare("Map/" + std::string(GetParam()) + "/" + GetParam(), 0, 7, LevelType::Speed);
    FightModel::Instance().StartGame(0, false);
    FightController& course = AddCourse();
    Until([&] { return course.Standings.ShowRandNum() == 7; });
}
INSTANTIATE_TEST_SUITE_P(, RaceCourses, testing::Values("FirstSteps", "Meadow", "Promenade"));

}  // namespace
}  // namespace Fight
