#include "app/core/UITag.h"
#include "client/modules/MatchModule.h"
#include "client/modules/RaceModule.h"
#include "client/modules/RankModule.h"
#include "simulation/headless/CoursePlayer.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

class TimeTrialTest : public BattleEvening {
protected:
    TimeTrialTest() {
        Fight::BattleRuns::Instance().Runners().Callbacks().PollInput.Add([this](Lockstep::InputPoll& poll) {
            const auto& frame = static_cast<const Simulation::Frame&>(*poll.Game.VerifiedFrame());
            if (frame.fight().StateTime >= waits) poll.Set(player_.Play(frame, poll.Player));
        });
    }

    // Plays from the window that starts a run to the one with its result.
    void Run() {
        constexpr std::int32_t course = 1003;
        player_ = {};
        Data().GameMode = GameMode::TIMING;
        const auto client = GameGlobal::Client();
        match.StartSingleGame(
            course,
            [client] {
                static_cast<void>(client->MatchModule->C2S_ClientSingleGameRequest(true, course, 0));
            },
            MatchState::TimeSingle);
        PassUntil([] { return State() == EGameplayState::Waiting && !IsOpen(UITag::TimeingRaceAccounts); });
        PassUntil([] { return IsOnTop(UITag::TimeingRaceAccounts); });
        const auto board = client->RankModule->GetTimeRank(course);
        PassUntil([&] { return board.IsCompleted(); });
        const auto& rows = *client->RankModule->TimeRank->Get(course);
        onBoard = rows.Count() == 0 ? 0 : rows[0]->score;
        shown = client->RaceModule->RaceTime;
        title = client->MatchModule->TitleIndex;
    }
    std::string TextOf(const char* name) const {
        return player->Find(std::string("AccountsMain/") + name)->Text();
    }

    int waits = 0;  // seconds before the runner starts
    std::int64_t onBoard = 0, shown = 0;
    std::int32_t title = 0;

private:
    Simulation::CoursePlayer player_;
};

TEST_F(TimeTrialTest, TheResultIsWhatTheBoardShows) {
    waits = 99;
    Run();
    EXPECT_EQ(onBoard, 0) << "she stood still until the time was up";
    EXPECT_EQ(title, 2);
    EXPECT_EQ(TextOf("LastCostTimeTxt"), "01:00.00");

    waits = 0;
    Run();
    const std::int64_t first = shown;
    EXPECT_EQ(onBoard, first);
    EXPECT_NEAR(static_cast<double>(first), 11'000, 1'000);
    EXPECT_EQ(title, 1);
    EXPECT_EQ(TextOf("LastCostTimeTxt"), TextOf("BestHisTimeTxt"));

    waits = 5;
    Run();
    EXPECT_GT(shown, first + 4'000);
    EXPECT_EQ(onBoard, first);
    EXPECT_EQ(title, 2);
}

}  // namespace
}  // namespace Quen
