#include <set>

#include "app/core/UITag.h"
#include "client/modules/MatchModule.h"
#include "client/modules/RaceModule.h"
#include "client/modules/RankModule.h"
#include "protocol/messages/match/Matches.schema.h"
#include "simulation/headless/CoursePlayer.h"
#include "simulation/rules/characters/RoleRules.h"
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
    void Start() {
        player_ = {};
        match.StartTimeTrial(course);
        PassUntil([] { return State() == EGameplayState::Waiting && !IsOpen(UITag::TimeingRaceAccounts); });
    }
    void Arrive() {
        PassUntil([] { return IsOnTop(UITag::TimeingRaceAccounts); });
    }
    void Run() {
        Start();
        Arrive();
        const auto client = GameGlobal::Client();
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

    static constexpr std::int32_t course = 1003;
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
    EXPECT_EQ(TextOf("heading"), "Time is up!");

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
    EXPECT_EQ(TextOf("heading"), "This run");
}

TEST_F(TimeTrialTest, OnlyWhoArrivesReadsThatHeHasFinishedAndCheers) {
    using Told = std::set<std::pair<std::string, bool>>;
    // The last runner arrives, but too late by the clock of the server.
    for (const auto& [rests, ahead, words] :
         {std::tuple(99, 0, "Time is up!"), {0, 0, "Finished!"}, {0, 60, "Time is up!"}}) {
        waits = rests;
        Start();
        home.Server().Advance(Varnis::TimeSpan::FromSeconds(ahead));
        Told told;
        PassUntil([&] {
            for (const std::string result : {"GameSuccess", "GameWeedOut"})
                if (player->Find(result)->IsVisible())
                    told.emplace(player->Find(result + "/heading")->Text(),
                                 Simulation::RoleRules::Is(*Fight::FightBase::FightCtrl()->LocalRole(),
                                                           Simulation::RoleRules::IsWin));
            return IsOnTop(UITag::TimeingRaceAccounts);
        });
        EXPECT_EQ(told, (Told{{words, rests == 0}}));
    }
    EXPECT_EQ(TextOf("heading"), "Time is up!");
}

TEST_F(TimeTrialTest, ARunWhoseStartOrFinishIsLostDoesNotCount) {
    for (const bool isStart : {true, false}) {
        SCOPED_TRACE(isStart ? "the start" : "the finish");
        bool isCut = false;
        const Varnis::Subscription asks = GameGlobal::Client()->GameSession().OnRequestStart.Subscribe(
            [&](const std::string&, const auto& asked, const auto&) {
                const auto game = asked.template As<Kavra::Data::Proto::Match_ClientSingleGameRequest>();
                if (!game || game->IsStart != isStart || std::exchange(isCut, true)) return;
                home.Server().Cut();
            });
        Start();
        if (isStart) ComeBack();
        Arrive();
        EXPECT_TRUE(isCut);
        EXPECT_EQ(TextOf("heading"), "Cut off: this run doesn't count");
        if (!isStart) ComeBack();
    }
}

}  // namespace
}  // namespace Quen
