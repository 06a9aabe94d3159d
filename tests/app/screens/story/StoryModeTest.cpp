#include "app/core/figures/lobby/SceneManager.h"
#include "client/modules/MatchModule.h"
#include "client/modules/StoryModeModule.h"
#include "framework/core/util/Random.h"
#include "gate/server/Flags.h"
#include "gate/server/Seasons.h"
#include "protocol/messages/match/Matches.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tests/app/battle/session/BattleEvening.h"
#include "tests/app/screens/EveryStep.h"
#include "tests/tables/sheets/Changed.h"

namespace Quen {
namespace {

constexpr std::int32_t kCoins = 2, kMeadow = 101, kPier = 110;

// A player who may go wherever the story leads.
class StoryModeTest : public BattleEvening {
protected:
    StoryModeTest() : BattleEvening("") {
        home.GiveRole("Ann");
        OnServer([](Gate::Server::Player& ann) { ann.Role->exp = 10'000'000; });
        LogIn("Ann");
    }

    void OnServer(const std::function<void(Gate::Server::Player&)>& action) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) { action(*players.All().front()); });
    }
    std::int64_t Coins() {
        std::int64_t count = 0;
        OnServer([&](Gate::Server::Player& ann) { count = Gate::Server::Bags::Count(ann, kCoins); });
        return count;
    }
    int Stars() {
        int count = 0;
        OnServer([&](Gate::Server::Player& ann) {
            for (const std::int32_t star : {1011, 1012, 1013})
                count += Gate::Server::Flags::Get(
                    ann, Kavra::Data::GameDataManager::GetStoryLevelRewardKey(kMeadow, star));
        });
        return count;
    }
    void OpenStory() {
        UIManager::Instance().OpenUI(UITag::StoryMode);
        Until([&] { return CanTap("medalRewardBtn"); });
    }
    // Reports the end of a game, as a battle does.
    void Finish(bool isWin, std::int32_t place = kMeadow) {
        const auto result = Varnis::MakeRef<StoryModeArgs>();
        result->PointId = place;
        result->MapId = Kavra::Data::GameDataManager::Instance().GetStoryLevelPoint(place)->MapId;
        result->IsWin = isWin;
        if (isWin) result->CompeteCondId = {1011, 1012, 1013};
        match.Solo.Reports.Add(result);
        UIManager::Instance().OpenUI(UITag::StoryMode, result);
    }
    // Leaves the page of the result, and closes the rewards above it.
    void LeaveResult() {
        Until([&] {
            TryTap("CommonRewardWnd/btn_close");
            return TryTap("returnBtn");
        });
        Until([&] { return CanTap("levelPoint0"); });
    }
};

TEST_F(StoryModeTest, AWinIsPaidOnceWhereverTheConnectionIsCut) {
    // Goes to the next minute, and makes the server forget that Ann has won.
    const auto beginAnew = [&] {
        OnServer([coins = Coins()](Gate::Server::Player& ann) {
            static_cast<void>(Gate::Server::Bags::Take(ann, Gate::Server::Goods(kCoins, coins),
                                                       Kavra::Data::ItemSourceEnum::ApplyPrixGame));
            Gate::Server::Flags::Set(ann, Kavra::Data::GameDataManager::GetStoryLevelIdKey(kMeadow), 0);
            for (const std::int32_t star : {1011, 1012, 1013})
                Gate::Server::Flags::Set(
                    ann, Kavra::Data::GameDataManager::GetStoryLevelRewardKey(kMeadow, star), 0);
        });
        home.Server().Advance(Varnis::TimeSpan::FromSeconds(60));
    };
    std::int64_t prize = 0;
    for (int game = 0; game < 2; ++game) {
        beginAnew();
        Finish(true);
        LeaveResult();
        ASSERT_EQ(Stars(), 3);
        prize = Coins();
    }
    ASSERT_GT(prize, 0);

    const auto isFor = [](const char* name, const auto& request) {
        return request->GetType().Name().ends_with(name);
    };
    for (const char* const request :
         {"ClientSingleGameRequest", "CLStoryModeClearLevelReq", "CLStoryReceivePointStarReq"})
        for (const bool isHeard : {false, true}) {
            SCOPED_TRACE(std::string(request) + (isHeard ? ", without an answer" : ", unheard"));
            beginAnew();
            bool isAsked = false;
            {
                const Varnis::Subscription asks =
                    GameGlobal::Client()->GameSession().OnRequestStart.Subscribe(
                        [&](const std::string&, const auto& asked, const auto&) {
                            if (!isFor(request, asked) || std::exchange(isAsked, true)) return;
                            if (isHeard)
                                home.Server().Change([](Gate::Server::LobbyServer::Rules& rules) {
                                    rules.Faults.NoAnswers = true;
                                });
                            else
                                home.Server().Cut();
                        });
                Finish(true);
                Until([&] { return isAsked; });
            }
            for (int i = 0; isHeard && i < 20; ++i) Frame();
            if (isHeard) home.Server().Cut();
            home.Server().Change([](Gate::Server::LobbyServer::Rules& rules) { rules = {}; });
            ComeBack("CommonRewardWnd/btn_close");
            LeaveResult();
            // The server takes a game only some time after the last one.
            Until([&] { return Stars() == 3; });
            EXPECT_EQ(Coins(), prize);
            EXPECT_TRUE(GameGlobal::Client()->StoryModeModule->IsLevelClear(kMeadow));
        }
}

TEST_F(StoryModeTest, ANewPlaceTellsItsStoryAndALostGameLeadsBackToIt) {
    OpenStory();
    Tap("levelPoint0");
    Tap("skipBtn");
    Tap("levelDescComp/startBtn");
    PassUntil([] { return State() == EGameplayState::InProgress; });
    EXPECT_FALSE(IsOpen(UITag::StoryMode));
    GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
    // The window is new, and only now learns which place was played.
    UIManager::Instance().UnCacheUI(UITag::StoryMode, true);
    Finish(false);
    LeaveResult();
    EXPECT_EQ(Stars(), 0);
    // The result has been told.
    Tap("levelPoint0");
    Until([&] { return CanTap("levelDescComp/startBtn"); });
}

// The page of the place is closed before the server can say that it is new.
TEST_F(StoryModeTest, WhoIsTooFastForASceneSeesItNextTime) {
    const auto delayAnswers = [&](int ms) {
        home.Server().Change(
            [=](Gate::Server::LobbyServer::Rules& rules) { rules.Faults.AnswerDelayMS = ms; });
    };
    OpenStory();
    UntilAllIsAnswered();
    delayAnswers(1000);
    Tap("levelPoint0");
    Tap("levelDescComp/closeBtn");
    UntilAllIsAnswered();
    delayAnswers(0);
    Tap("levelPoint0");
    Tap("skipBtn");
}

// The connection is cut before the server can say that the place is new, and again before it hears of the
// scene.
TEST_F(StoryModeTest, ASceneComesOnceWhereverTheConnectionIsCut) {
    OpenStory();
    UntilAllIsAnswered();
    std::vector<std::string> cuts = {"CLStoryVisitPointReq", "CLGetFlagReq"};
    const Varnis::Subscription requests = GameGlobal::Client()->GameSession().OnRequestStart.Subscribe(
        [&](const std::string& route, auto&&...) {
            if (cuts.empty() || !route.ends_with(cuts.back())) return;
            cuts.pop_back();
            home.Server().Cut();
        });
    Tap("levelPoint0");
    ComeBack();
    Until([&] { return cuts.empty(); });
    ComeBack();
    Tap("skipBtn");
    Tap("levelDescComp/closeBtn");
    Tap("levelPoint0");
    UntilAllIsAnswered();
    EXPECT_TRUE(CanTap("levelDescComp/startBtn"));
}

TEST_F(StoryModeTest, WhoeverStandsStillOnThePierHearsWhatEndedItAndGetsNothing) {
    OnServer([](Gate::Server::Player& ann) {
        ann.Get<Kavra::Data::Proto::QuenRaceInfo>().segmentScore = 1000;
        Gate::Server::Flags::Set(ann, Kavra::Data::GameDataManager::GetStoryLevelIdKey(kPier - 1), 1);
    });
    match.StartStory(kPier);
    PassUntil([] { return State() == EGameplayState::InProgress; });
    PassUntil([&] { return IsOnTop(UITag::StoryMode) && !match.IsOn(); });
    Until([&] { return CanTap("returnBtn"); });
    EXPECT_EQ(player->Find("storyResultComp/lost")->Text(), "You fell behind!");
    EXPECT_EQ(Coins(), 0);
}

TEST_F(StoryModeTest, TheFigureLooksWhereItWalks) {
    OnServer([](Gate::Server::Player& ann) {
        Gate::Server::Flags::Set(ann, Kavra::Data::GameDataManager::GetStoryLevelIdKey(kMeadow), 1);
    });
    OpenStory();
    const auto walker = player->Find("land/modelGraph").Cast<Kui::Graph>();
    const auto place = [&] { return walker->Position().X; };
    Until([&] { return walker->IsVisible() && walker->ShownNode(); });
    Engine::Handle<CommonRoleAnim> figure;
    for (Engine::Component* const one : application.Scenes().FindComponents<CommonRoleAnim>())
        if (one != SceneManager::Instance().RoleAnim().Get()) figure = static_cast<CommonRoleAnim&>(*one);
    Tap("levelPoint0");
    float before = place();
    int steps = 0;
    Until([&] {
        const float way = place() - std::exchange(before, place());
        if (std::abs(way) < 1) return steps > 20;
        ++steps;
        // It is seen from +Z, so what looks to the right looks towards -X.
        EXPECT_LT(figure->Object().Transform().Forward().X * way, 0) << "on step " << steps;
        return false;
    });
}

TEST_F(StoryModeTest, TheServerCountsTheStars) {
    const auto earn = [&](std::int32_t star) {
        OnServer([=](Gate::Server::Player& ann) {
            Gate::Server::Flags::Set(ann, Kavra::Data::GameDataManager::GetStoryLevelRewardKey(kMeadow, star),
                                     1);
        });
    };
    const auto answerWith = [&](int code) {
        home.Server().Change([=](Gate::Server::LobbyServer::Rules& rules) { rules.GameCode = code; });
    };
    const auto count = [&] { return player->Find("storyRewardComp/countTxt")->Text(); };
    earn(1011);
    OpenStory();
    Until([&] { return player->Find("medalRewardBtn/numTxt")->Text() == "1/33"; });
    answerWith(500);
    Tap("medalRewardBtn");
    UntilAllIsAnswered();
    EXPECT_EQ(count(), "1/33") << "a refusal takes none away";
    Tap("storyRewardComp/bg/closeDialogBtn");
    answerWith(200);
    earn(1012);
    Tap("medalRewardBtn");
    Until([&] { return count() == "2/33"; });
}

TEST_F(StoryModeTest, NobodyRunsATrialByPlayingTheStory) {
    const auto course = Kavra::Data::GameDataManager::Instance().GetStoryLevelPoint(kMeadow)->MapId;
    const auto begun = GameGlobal::Client()->MatchModule->C2S_ClientSingleGameRequest(true, course, 0);
    Until([&] { return begun.IsCompleted(); });
    home.Server().Advance(Varnis::TimeSpan::FromSeconds(60));
    Finish(true);
    LeaveResult();
    EXPECT_EQ(Stars(), 3);
    OnServer([](Gate::Server::Player& ann) {
        EXPECT_EQ(ann.Look<Kavra::Data::Proto::QuenRaceInfo>().TimeTrial->TimeTrialResult->Count(), 0);
    });
}

TEST_F(StoryModeTest, ALockedPlaceSaysWhatIsMissing) {
    const auto clear = [&](std::int32_t from, std::int32_t to) {
        OnServer([=](Gate::Server::Player& ann) {
            for (std::int32_t id = from; id <= to; ++id)
                Gate::Server::Flags::Set(ann, Kavra::Data::GameDataManager::GetStoryLevelIdKey(id), 1);
        });
        UIManager::Instance().CloseAll(true);
        UIManager::Instance().UnCacheUI(UITag::StoryMode, true);
        OpenStory();
    };
    clear(101, 101);
    Tap("levelPoint2");
    Until([&] { return ShowsTip("Clear Rainbow Slide first"); });
    clear(102, 109);
    // Also while the figure jumps to a place.
    Tap("levelPoint7");
    Tap("levelPoint7");
    Tap("levelPoint9");
    Until([&] { return ShowsTip("Reach rank Leaf"); });
}

// The pier asks for rank Leaf, which takes 150 points.
TEST_F(StoryModeTest, LostPointsCloseNoPlace) {
    for (const bool isClear : {true, false}) {
        SCOPED_TRACE(isClear ? "cleared before" : "rank reached before");
        OnServer([=](Gate::Server::Player& ann) {
            for (std::int32_t id = kMeadow; id <= kPier; ++id)
                Gate::Server::Flags::Set(ann, Kavra::Data::GameDataManager::GetStoryLevelIdKey(id),
                                         id < kPier || isClear);
            ann.Get<Kavra::Data::Proto::QuenRaceInfo>().segmentScore = 140;
            for (const int points : {20, -20})
                if (!isClear) Gate::Server::Seasons::AddPoints(ann, points);
        });
        UIManager::Instance().CloseAll(true);
        UIManager::Instance().UnCacheUI(UITag::StoryMode, true);
        OpenStory();
        Until([&] {
            TryTap("skipBtn");
            TryTap("levelPoint9");
            return CanTap("levelDescComp/startBtn");
        });
        EXPECT_TRUE(player->Find("levelPoint9/starList")->Shows());
        const auto visited = GameGlobal::Client()->StoryModeModule->VisitPoint(kPier);
        Until([&] { return visited.IsCompleted(); });
        EXPECT_TRUE(visited.GetResult()) << "the server lets her in, too";
    }
}

TEST_F(StoryModeTest, WhoStandsAtALockedPlaceDoesNotEnterIt) {
    Finish(false, kPier);
    Until([&] { return TryTap("returnBtn"); });
    Tap("levelPoint9");
    Until([&] { return ShowsTip("Clear Star Hill first"); });
}

TEST_F(StoryModeTest, AMistakeInATableCostsOneRow) {
    std::string log;
    const Varnis::Subscription listens = application.Log().ListenOnMainThread(
        [&](const Engine::LogMessage& message) { log += message.Text + "\n"; });
    const auto& tables = Kavra::Data::GameDataManager::Instance();
    const Changed position(tables.GetStoryLevelPoint(103)->Point, 999);
    const Changed line((*tables.GetStoryLevelPoint(kMeadow)->Opera)[1], 998);
    OpenStory();
    EXPECT_TRUE(player->Find("levelPoint9")->Shows()) << "ten are left";
    EXPECT_NE(log.find("place 103"), std::string::npos) << log;
    Tap("levelPoint0");
    for (const std::int32_t id : {10101, 10103}) {
        const std::string text = Lang(tables.GetStoryOpera(id)->Info);
        Until([&] { return CanTap("fullscreen_bg_ClickBtn") && player->Find("infoTxt")->Text() == text; });
        Tap("fullscreen_bg_ClickBtn");
    }
    EXPECT_NE(log.find("line 998"), std::string::npos) << log;
}

// Whatever the player taps, one page shows, and in the end the map answers.
TEST_F(StoryModeTest, TapsByChanceLeadNowhereBad) {
    OnServer([](Gate::Server::Player& ann) {
        for (const std::int32_t id : {101, 102, 103})
            Gate::Server::Flags::Set(ann, Kavra::Data::GameDataManager::GetStoryLevelIdKey(id), 1);
    });
    const char* const pages[] = {"modeDescComp", "levelDescComp", "storyRewardComp", "storyResultComp"};
    const char* const taps[] = {"levelPoint0",
                                "levelPoint1",
                                "levelPoint2",
                                "levelPoint3",
                                "levelPoint6",
                                "medalRewardBtn",
                                "tipsBtn",
                                "modeDescComp/bg/closeDialogBtn",
                                "closeBtn",
                                "watchBtn",
                                "startBtn",
                                "skipBtn",
                                "histroyBtn",
                                "fullscreen_bg_ClickBtn",
                                "returnBtn",
                                "nextBtn",
                                "rewardList/0",
                                "backBtn",
                                "DialogHistroyPopComp/closeBtn"};
    Varnis::Random random(7);
    for (int step = 0; step < 300; ++step) {
        SCOPED_TRACE(step);
        if (!IsOpen(UITag::StoryMode) && !match.IsOn()) UIManager::Instance().OpenUI(UITag::StoryMode);
        switch (random.Next(24)) {
            case 0:
                UIManager::Instance().CloseAll(true);  // as an invitation does
                break;
            case 1:
                UIManager::Instance().CloseAll(true);
                UIManager::Instance().UnCacheUI(UITag::StoryMode, true);
                break;
            case 2:
                if (!match.IsOn()) Finish(random.Next(2) == 0);
                break;
            case 3:
                if (match.IsOn()) GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
                break;
            default:
                TryTap(taps[random.Next(static_cast<int>(std::size(taps)))]);
        }
        for (int i = random.Next(40); i >= 0; --i) Frame();
        const auto window = UIManager::Instance().GetUI(UITag::StoryMode);
        if (!window) continue;
        const auto shown = std::ranges::count_if(
            pages, [&](const char* page) { return window->View()->Child(page)->IsVisible(); });
        ASSERT_LE(shown, 1);
    }
    if (match.IsOn()) GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
    UIManager::Instance().CloseAll(true);
    UIManager::Instance().UnCacheUI(UITag::StoryMode, true);
    UIManager::Instance().OpenUI(UITag::StoryMode);
    // The place where the story goes on is in view. Rewards of a game may lie above it.
    Until([&] {
        TryTap("CommonRewardWnd/btn_close");
        return TryTap("levelPoint3");
    });
}

const Step kSteps[] = {
    {.Window = UITag::StoryMode,
     .Tap = "medalRewardBtn",
     .Then = "storyRewardComp/bg/closeDialogBtn",
     .Reason = nullptr},
    {.Window = UITag::StoryMode, .Tap = "levelPoint0", .Then = "levelDescComp/startBtn", .Reason = nullptr},
};

INSTANTIATE_TEST_SUITE_P(Story, EveryStepTest, testing::ValuesIn(kSteps), NameOfStep);

TEST_F(StoryModeTest, WhoHasLostTriesAgainFromTheResult) {
    Finish(false);
    Until([&] {
        TryTap("CommonRewardWnd/btn_close");
        return TryTap("nextBtn");
    });
    Until([] { return IsOnTop(UITag::HUD); });
    EXPECT_TRUE(match.IsOn());
    EXPECT_EQ(match.Solo.StoryPointId, kMeadow);
}

}  // namespace
}  // namespace Quen
