#include <set>
#include <utility>

#include "app/core/UITag.h"
#include "app/screens/hud/HUDWnd.h"
#include "tests/app/battle/session/BattleEvening.h"
#include "tests/tables/sheets/Changed.h"

namespace Quen {
namespace {

// What the race's display shows besides the race itself.
class PhasesTest : public BattleEvening {
protected:
    static HUDType State() { return UIManager::Instance().GetUI(UITag::HUD).Cast<HUDWnd>()->showType; }
    void Seconds(double seconds) {
        // A bit less, so that no rounding of this sum adds a whole step.
        const double end = application.Loop().GameSeconds() + seconds - 0.05;
        PassUntil([&] { return application.Loop().GameSeconds() >= end; });
    }
    int Count() const {
        return player->Find("GameCountDown").As<Kui::Component>()->Controller("showCount")->Selected();
    }
    void Begin() {
        GameGlobal::Fire(EventConstants::OnGameStartCount);
        Pass();
    }
    // The index of the runner who is watched.
    static int Runner() { return Fight::FightBase::FightCtrl()->curLookPlayerIndex; }
};

TEST_F(PhasesTest, TheCountDownLeadsOnByItself) {
    Begin();
    for (const int count : {3, 2, 1, 0}) {
        EXPECT_EQ(Count(), count);
        if (count > 0) Seconds(1);
    }
    EXPECT_EQ(State(), HUDType::GameCountDown);
    Seconds(0.7);
    EXPECT_EQ(State(), HUDType::GameWatch);  // the player does not run in any race
}

TEST_F(PhasesTest, TheCountDownEndsWithItsState) {
    Begin();
    Seconds(1.2);
    GameGlobal::Fire(EventConstants::OnExitBattle);
    Seconds(6);
    EXPECT_EQ(State(), HUDType::Main);
    Begin();
    EXPECT_EQ(Count(), 3);
}

TEST_F(PhasesTest, ABattleCanEndInTheFrameInWhichTheCountDownDoes) {
    Begin();
    Seconds(3);
    EXPECT_EQ(Count(), 0);
    EXPECT_EQ(State(), HUDType::GameCountDown);
    GameGlobal::Fire(EventConstants::OnExitBattle);
    application.Loop().Step(std::chrono::seconds(1));
    EXPECT_EQ(State(), HUDType::Main);
}

TEST_F(PhasesTest, TheCountDownGoesOnBehindTheExitMenu) {
    Begin();
    UIManager::Instance().OpenUI(UITag::GameExit);
    Seconds(1.2);
    UIManager::Instance().CloseUI(UITag::GameExit);
    Pass();
    EXPECT_EQ(Count(), 2);
    Seconds(3.3);
    EXPECT_EQ(State(), HUDType::GameWatch);
}

TEST_F(PhasesTest, NoLobbyShowsBeforeALevelThatBeginsAnew) {
    const auto runs = [&] { return State() == HUDType::Gameoperate; };
    match.StartStory(102);
    PassUntil(runs);
    UIManager::Instance().OpenUI(UITag::GameExit);
    Tap("restartBtn");
    EXPECT_FALSE(runs());
    PassUntil([&] {
        EXPECT_NE(State(), HUDType::Main);
        return runs() || HasFailure();
    });
}

TEST_F(PhasesTest, EachCourseSaysHowItIsPlayed) {
    for (const auto& [map, kind] :
         {std::pair(1011, "Race"), {2002, "Team game"}, {3002, "Survival"}, {4001, "Hunt for points"}}) {
        Data().CurrentRoundData.CurrentMapId = map;
        GameGlobal::Fire(EventConstants::OnEnterBattle);
        EXPECT_EQ(player->Find("gameModeTxt")->Text(), kind);
    }
}

TEST_F(PhasesTest, WhereRunnersFallOneSeesHowManyAreLeft) {
    constexpr std::int32_t fruitMarket = 3001;
    Fight::FightStatus::Instance().IsShown = false;
    LookForMatch();
    MakeSmall({fruitMarket});
    PassUntil([] { return State() == HUDType::GameCountDown; });
    EXPECT_EQ(player->Find("GameOperate/timeTxt")->Text(), "02:00");
    const auto left = [&] { return player->Find("GameOperate/rankTxt")->Text(); };
    EXPECT_EQ(left(), "[color=#00ff00]32[/color]/32");
    PassUntil([&] { return left() != "[color=#00ff00]32[/color]/32"; });
    EXPECT_TRUE(left().ends_with("/32")) << left();
}

// The controls, with the score of the race, go with the last goal.
TEST_F(PhasesTest, TheResultOfABallGameHasItsLastGoal) {
    constexpr std::int32_t bigBallBrawl = 2002;
    const auto result = [&] { return State() == HUDType::GameSuccess || State() == HUDType::GameWeedOut; };
    const auto shown = [&](const std::string& part) {
        return player->Find((State() == HUDType::GameSuccess ? "GameSuccess/" : "GameWeedOut/") + part);
    };
    Fight::FightStatus::Instance().IsShown = false;
    LookForMatch();
    MakeSmall({bigBallBrawl});
    PassUntil([&] { return State() == HUDType::Gameoperate; });
    PassUntil(result);
    const auto scores = Fight::FightBase::FightCtrl()->Standings.GetTeamScores();
    EXPECT_EQ(shown("score/blueScoreTxt")->Text(), std::to_string(scores[0].score));
    EXPECT_EQ(shown("score/redScoreTxt")->Text(), std::to_string(scores[1].score));
    const int winner = scores[0].score > scores[1].score ? 1 : 2;
    const int own = shown("score").As<Kui::Component>()->Controller("own")->Selected();
    EXPECT_GT(own, 0);
    EXPECT_EQ(own == winner, State() == HUDType::GameSuccess);

    GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
    match.StartTimeTrial(kShort);
    PassUntil([&] { return State() == HUDType::Gameoperate; });
    GameGlobal::Fire(EventConstants::OnGameSuccess);
    EXPECT_FALSE(shown("score")->IsVisible()) << "only ball games have one";
}

TEST_F(PhasesTest, ADrawIsAnnouncedUntilTheNextGoal) {
    constexpr std::int32_t bigBallBrawl = 2002;
    constexpr const char* rule = "Next goal wins!\nOr more balls in their half";
    // Nobody has a goal after a second. Other tests share the table.
    std::int32_t* limit = nullptr;
    home.Server().WithPlayers([&](const Gate::Server::Players& players) {
        limit = &players.Lobby().Tables().MapTemplates.Get(bigBallBrawl)->TimeLim;
    });
    const Changed second(*limit, 1);
    Fight::FightStatus::Instance().IsShown = false;
    LookForMatch();
    MakeSmall({bigBallBrawl});
    PassUntil([&] { return State() == HUDType::Gameoperate; });
    PassUntil([&] { return ShowsTip(rule); });
    EXPECT_EQ(player->Find("GameOperate/targetTxt")->Text(), "Next goal wins!");
    GameGlobal::Fire(EventConstants::OnGameSuccess);
    EXPECT_FALSE(ShowsTip(rule));
}

TEST_F(PhasesTest, WhoLeavesEarlySeesWhatItHasBrought) {
    for (const auto& [mode, next] :
         {std::pair(GameMode::RANK, UITag::GameAccounts), {GameMode::REST, UITag::GameMultiCommonSuccess}}) {
        Data().GameMode = mode;
        Data().CurrentRoundData.CurrentMapId = 2001;
        GameGlobal::Fire(EventConstants::OnEnterBattle);
        Seconds(1);
        EXPECT_EQ(player->Find("gameModeTxt")->Text(), "Team game");
        TapTo("GameStart/backBtn", next);
        UIManager::Instance().CloseAll(true);
    }
}

// The back key leaves, and without a question when no further round waits for the player.
TEST_F(PhasesTest, WhoHasFinishedCanLeaveTheOthers) {
    Fight::FightStatus::Instance().IsShown = false;
    const auto watch = [&] {
        LookForMatch();
        MakeSmall({kShort});
        PassUntil([&] { return State() == HUDType::Gameoperate; });
        GameGlobal::Fire(EventConstants::OnGameWatch);
    };
    watch();
    const auto pressEscape = [&] {
        player->Strike(Window::Key::Escape);
        Pass();
    };
    match.Results.isSuccess = true;
    pressEscape();
    TapTo("stayBtn", UITag::HUD);
    EXPECT_EQ(exits, 0);
    pressEscape();
    TapTo("GameExitWnd/backBtn", UITag::GameAccounts);
    EXPECT_EQ(exits, 1);
    UIManager::Instance().CloseAll(true);

    watch();
    match.Results.isSuccess = false;
    pressEscape();
    EXPECT_EQ(exits, 2);
    EXPECT_TRUE(IsOnTop(UITag::GameAccounts));
}

TEST_F(PhasesTest, EachTapShowsTheNextRunner) {
    LookForMatch();
    PassUntil([&] { return State() == HUDType::Gameoperate; });
    EXPECT_TRUE(Fight::FightBase::FightCtrl()->IsJoin());
    GameGlobal::Fire(EventConstants::OnGameWatch);
    const std::size_t runners = Fight::FightBase::FightCtrl()->Standings.RefreshNoPassPlayerRef().size();
    ASSERT_GT(runners, 20U);
    const int first = Runner();
    std::set<int> seen;
    for (std::size_t i = 0; i < runners; ++i) {
        seen.insert(Runner());
        i % 2 == 0 ? player->Tap("fullscreen_bg_nextBtn") : player->Strike(Window::Key::Return);
    }
    EXPECT_EQ(seen.size(), runners);
    EXPECT_EQ(Runner(), first);
}

TEST_F(PhasesTest, WhoeverIsGoneIsWatchedForTwoMoreSeconds) {
    LookForMatch();
    PassUntil([&] { return State() == HUDType::Gameoperate; });
    GameGlobal::Fire(EventConstants::OnGameWatch);
    constexpr int kGone = 999;
    Fight::FightBase::FightCtrl()->SetLookPlayer(kGone);
    Seconds(1.5);
    EXPECT_EQ(Runner(), kGone);
    Seconds(1);
    EXPECT_NE(Runner(), kGone);
}

}  // namespace
}  // namespace Quen
