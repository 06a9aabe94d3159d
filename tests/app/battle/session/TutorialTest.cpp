#include "app/battle/runtime/TeachBase.h"
#include "simulation/headless/CoursePlayer.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

class TutorialTest : public BattleEvening {
protected:
    TutorialTest() {
        events_.Register<&TutorialTest::OnLesson>(EventConstants::OnFightGuideAdd, this);
        events_.Register<&TutorialTest::OnComplete>(EventConstants::OnFightGuideComplete, this);
        Fight::BattleRuns::Instance().Runners().Callbacks().PollInput.Add([this](Lockstep::InputPoll& poll) {
            const auto& frame = static_cast<const Simulation::Frame&>(*poll.Game.VerifiedFrame());
            poll.Set(player_.Play(frame, poll.Player));
        });
    }
    std::vector<int> lessons;
    bool isComplete = false;
    bool readsTalks = true;

private:
    void OnLesson() {
        const int lesson = Data().FightGuideId;
        if (lesson != 0 && (lessons.empty() || lessons.back() != lesson)) lessons.push_back(lesson);
        // The talk has been read.
        if (lesson == 1 && readsTalks) Fight::FightBase::Inst()->Teach().SendCommand_NextStep();
    }
    void OnComplete() { isComplete = true; }

    Simulation::CoursePlayer player_;
    ClientFollower events_;
};

TEST_F(TutorialTest, LeadsThroughItsLessonsAndEnds) {
    Data().GameMode = GameMode::GUIDE;
    match.StartSingleGame(1031, nullptr, MatchState::TimeSingle);
    PassUntil([&] { return isComplete; });
    EXPECT_EQ(lessons, (std::vector{1, 2, 3, 4, 5, 6, 7, 8}));
    EXPECT_EQ(exits, 1);
    EXPECT_EQ(Fight::FightBase::Game(), nullptr);
}

TEST_F(TutorialTest, WhoeverSkipsATalkGoesOnWithTheNextLesson) {
    readsTalks = false;
    Data().GameMode = GameMode::GUIDE;
    match.StartSingleGame(1031, nullptr, MatchState::TimeSingle);
    PassUntil([&] { return TryTap("skipBtn"); });
    PassUntil([&] { return lessons.size() == 2; });
    EXPECT_FALSE(CanTap("skipBtn"));
}

}  // namespace
}  // namespace Quen
