#include "app/ui/PrixGameWndArgs.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/text/TextField.h"
#include "gate/server/Flags.h"
#include "gate/server/MatchRooms.h"
#include "tests/app/game/Evening.h"
#include "tests/app/screens/EveryStep.h"
#include "tests/app/screens/SilentServer.h"
#include "tests/framework/core/types/TimeZone.h"
#include "tests/tables/sheets/Changed.h"

namespace Quen {
namespace {

using Kavra::Data::ItemSourceEnum;

constexpr std::int32_t kCoins = 2;
const char* const kYes = "CommonConfirmWnd/bg/rightButton";

class PrixGameTest : public Evening {
protected:
    PrixGameTest() {
        home.GiveRole("Ann");
        home.Server().WithPlayers([](Gate::Server::Players& players) {
            players.All().front()->Role->exp = 10'000'000;  // which opens all windows
        });
        LogIn("Ann");
    }

    // Sets the coins of all players on the server, which tells the client.
    void HaveCoins(std::int32_t count) {
        home.Server().WithPlayers([count](Gate::Server::Players& players) {
            for (Gate::Server::Player* const player : players.All()) {
                static_cast<void>(Gate::Server::Bags::Take(
                    *player, Gate::Server::Goods(kCoins, Gate::Server::Bags::Count(*player, kCoins)),
                    ItemSourceEnum::ApplyPrixGame));
                if (count > 0)
                    Gate::Server::Bags::Give(*player, Gate::Server::Goods(kCoins, count),
                                             ItemSourceEnum::GAME_REWARD);
            }
        });
    }
    void OpenCup(const char* kind, const char* cup) {
        TapTo("btn_prixGame", UITag::PrixGame);
        Until([this] { return player->Find("ModeList").As<Kui::List>()->Count() == 3; });
        Tap(kind);
        Tap(cup);
    }
};

TEST_F(PrixGameTest, TheCupThatOneTapsIsTheOneThatOnePaysFor) {
    HaveCoins(100);
    home.Server().Advance(Varnis::TimeSpan::FromHours(4));  // to the afternoon, when it is open
    OpenCup("ModeList/2", "SelectModePage/ModeList/0");
    EXPECT_EQ(player->Find("PrixTimingGamePage/closeBtn")->Text(), "Curling Tea");
    Tap("PrixTimingGamePage/goBtn");
    Until([] { return IsOnTop(UITag::CommonConfirm); });
    Tap(kYes);
    Until([] { return IsOnTop(UITag::Match); });
    EXPECT_EQ(GameGlobal::GameDataModule()->CurrentTeamTemplateId, 3011);
}

TEST_F(PrixGameTest, TheWayBackLeadsToWhatIsOpenNow) {
    TapTo("btn_prixGame", UITag::PrixGame);
    Tap("ModeList/2");
    home.Server().Advance(Varnis::TimeSpan::FromHours(4));
    Tap("SelectModePage/BackTitleBtn");
    UntilAllIsAnswered();
    Tap("ModeList/2");
    Tap("SelectModePage/ModeList/0");
    EXPECT_EQ(player->Find("PrixTimingGamePage/closeBtn")->Text(), "Curling Tea");
    home.Server().Advance(Varnis::TimeSpan::FromHours(8));
    Tap("PrixTimingGamePage/closeButton");
    UntilAllIsAnswered();
    Tap("SelectModePage/ModeList/0");
    EXPECT_EQ(player->Find("PrixTimingGamePage/closeBtn")->Text(), "Moon Harvest");
}

TEST_F(PrixGameTest, ALostConnectionLeadsToNoOtherCup) {
    {
        const SilentServer silent(home, "");
        UIManager::Instance().OpenUI(UITag::PrixGame, Varnis::MakeRef<PrixGameWndArgs>(2001));
        Until([&] { return silent.IsAsked(); });
        home.Server().Cut();
    }
    ComeBack();
    Until([&] { return CanTap("PrixInKindGamePage/goBtn"); });
}

TEST_F(PrixGameTest, WhoeverWasNotLedToACupGoesHisOwnWay) {
    OpenCup("ModeList/2", "SelectModePage/BackTitleBtn");
    Tap("closeButton");
    home.Server().Change([](auto& rules) { rules.GameCode = 500; });
    UIManager::Instance().OpenUI(UITag::PrixGame, Varnis::MakeRef<PrixGameWndArgs>(2001));
    UntilAllIsAnswered();
    home.Server().Change([](auto& rules) { rules = {}; });
    Tap("ModeList/2");
    Tap("SelectModePage/BackTitleBtn");
    UntilAllIsAnswered();
    EXPECT_TRUE(CanTap("ModeList/2"));
}

TEST_F(PrixGameTest, ABoardNeverShowsThePlacesOfAnother) {
    home.Server().WithPlayers([](Gate::Server::Players& players) {
        for (const char* const cup : {"fPrixPoints_2001", "fPrixPoints_2002"})
            Gate::Server::Flags::Set(*players.All().front(), cup, 50);
    });
    OpenCup("ModeList/1", "SelectModePage/ModeList/2");
    Tap("PrixInKindGamePage/rankBtn");
    const auto places = player->Find("PrixInKindGamePage/PrixGameRank/_typeRankList").As<Kui::List>();
    Until([&] { return places->Count() == 1; });
    {
        const SilentServer silent(home, "ClientGetPrixGameRankRequest");
        Tap("PrixInKindGamePage/PrixGameRank/tabs/sortList/1");
        Until([&] { return silent.IsAsked(); });
        EXPECT_EQ(places->Count(), 0);
        home.Server().Cut();
    }
    ComeBack();
    Until([&] { return places->Count() == 1; });
}

TEST_F(PrixGameTest, OfCupsOfOneTypeTheFirstIsOffered) {
    // The type of the last cup before them counts for its own kind only.
    const auto& cups = Kavra::Data::GameDataManager::Instance().PrixGameTemplates;
    const std::int32_t before = cups.Get(2001)->PrixType;
    const Changed noon(cups.Get(3001)->PrixType, before);
    const Changed harvest(cups.Get(3021)->PrixType, before + 1);
    const Changed tea(cups.Get(3011)->PrixType, before + 1);
    OpenCup("ModeList/2", "SelectModePage/BackTitleBtn");
    Tap("ModeList/2");
    EXPECT_EQ(player->Find("SelectModePage/ModeList").As<Kui::List>()->Count(), 2);
    EXPECT_EQ(player->Find("SelectModePage/ModeList/0/slogan")->Text(), "Three minutes decide!");
    EXPECT_EQ(player->Find("SelectModePage/ModeList/1/slogan")->Text(), "Help yourself to stars");
}

TEST_F(PrixGameTest, AnEntryThatStillHoldsHasNoPriceAgain) {
    HaveCoins(100);
    OpenCup("ModeList/0", "SelectModePage/ModeList/0");
    const auto question = [this] {
        Tap("ClassicGamePage/goBtn");
        Until([] { return IsOnTop(UITag::CommonConfirm); });
        return player->Find("CommonConfirmWnd/desTxt")->Text();
    };
    EXPECT_TRUE(question().starts_with("Enter ")) << "it costs something";
    TapTo(kYes, UITag::Match);
    const auto left = GameGlobal::Client()->GameMatchModule->LeaveMatch();
    Until([&] { return left.IsCompleted() && CanTap("ModeList/0"); });
    Tap("ModeList/0");
    Tap("SelectModePage/ModeList/0");
    const std::string again = question();
    EXPECT_TRUE(again.starts_with("Your entry for ")) << again;
    TapTo(kYes, UITag::Match);
}

TEST_F(PrixGameTest, WhoGoesBackFromACupBeforeTheAnswerDoesNotRaceInIt) {
    HaveCoins(100);
    TapTo("btn_prixGame", UITag::PrixGame);
    Tap("ModeList/0");
    for (const char* const request :
         {"ClientApplyPrixGameInfoRequest", "CLCreateSingleGameTeamReq", "CLStartMultipleMatchReq"}) {
        SCOPED_TRACE(request);
        Tap("SelectModePage/ModeList/0");
        Tap("ClassicGamePage/goBtn");
        Until([] { return IsOnTop(UITag::CommonConfirm); });
        {
            const SilentServer silent(home, request);
            Tap(kYes);
            Until([&] { return silent.IsAsked(); });
            Tap("ClassicGamePage/closeBtn");
        }
        UntilAllIsAnswered();
        EXPECT_TRUE(IsOnTop(UITag::PrixGame));
        home.Server().WithPlayers([](Gate::Server::Players& players) {
            const auto& rooms = players.Lobby().Get<Gate::Server::MatchRooms>();
            EXPECT_FALSE(rooms.IsWaiting(players.All().front()->Id()));
        });
    }
}

TEST_F(PrixGameTest, APageOfYesterdayKnowsTheTriesOfToday) {
    HaveCoins(100);
    home.Server().WithPlayers([](Gate::Server::Players& players) {
        Gate::Server::Flags::Set(*players.All().front(), "dPrixTries_2001", 3);
    });
    OpenCup("ModeList/1", "SelectModePage/ModeList/2");
    const auto go = [this] {
        Tap("PrixInKindGamePage/goBtn");
        Until([] { return IsOnTop(UITag::CommonConfirm); });
        const std::string question = player->Find("CommonConfirmWnd/desTxt")->Text();
        return question.substr(question.find("? ") + 2);
    };
    EXPECT_EQ(go(), "Tries left: 0 of 3.");
    Tap(kYes);
    Until([this] { return CanTap("PrixInKindGamePage/goBtn"); });
    home.Server().Advance(Varnis::TimeSpan::FromDays(1));
    EXPECT_EQ(go(), "Tries left: 3 of 3.");
    Tap(kYes);
    Until([] { return IsOnTop(UITag::Match); });
}

TEST_F(PrixGameTest, WhoHasNoCoinsHearsSoAndStays) {
    HaveCoins(0);
    OpenCup("ModeList/0", "SelectModePage/ModeList/0");
    Tap("ClassicGamePage/goBtn");
    Until([] { return IsOnTop(UITag::CommonConfirm); });
    Tap(kYes);
    Until([] { return ShowsTip("You do not have enough of that."); });
    EXPECT_TRUE(IsOnTop(UITag::PrixGame));
}

// Prizes are sent at midnight in the town, which is 18:00 where the player sits.
TEST_F(PrixGameTest, ItsRulesSayWhatACupTakesAndPays) {
    const Varnis::TimeZone zone("UTC-2");
    OpenCup("ModeList/1", "SelectModePage/ModeList/0");
    Tap("PrixInKindGamePage/tipBtn");
    const auto text = [this](const char* part) {
        return player->Find(std::string("PrixGameTips/") + part)->Text();
    };
    EXPECT_EQ(text("bg"), "Full Moon Cup");
    EXPECT_EQ(text("what_1"), "Race Pass X1");
    EXPECT_NE(text("when").find(" at 18:00, the best of the month get this by mail:"), std::string::npos)
        << text("when");
    EXPECT_EQ(text("prizes/1/place"), "Place 2-3");
    EXPECT_EQ(text("prizes/1/goods/0/num") + " and " + text("prizes/1/goods/1/num"), "500 and 10");
    Tap("PrixGameTips/bg/closeDialogBtn");
    Tap("PrixInKindGamePage/closeBtn");
    Tap("SelectModePage/ModeList/2");
    Tap("PrixInKindGamePage/tipBtn");
    EXPECT_EQ(text("bg"), "Busy Bee Cup");
    EXPECT_EQ(text("what_1"), "Coins X60");
    EXPECT_EQ(text("when"), "At 18:00, the best of the day get this by mail:");
}

TEST_F(PrixGameTest, TheWayToTheFinalsLeadsToTheCupWithTickets) {
    UIManager::Instance().OpenUI(UITag::PrixztcRegister);
    Until([] { return IsOnTop(UITag::PrixztcRegister); });
    TapTo("toZTCTaskBtn", UITag::PrixGame);
    Until([this] { return player->Find("PrixInKindGamePage/closeBtn")->Text() == "Busy Bee Cup"; });
    Tap("PrixInKindGamePage/closeBtn");
    Until([] { return IsOnTop(UITag::PrixztcRegister); });
}

TEST_F(PrixGameTest, AMistakeInATableCostsOneRow) {
    std::string log;
    const Varnis::Subscription listens = application.Log().ListenOnMainThread(
        [&](const Engine::LogMessage& message) { log += message.Text + "\n"; });
    const std::string name = "[color=#FF0000][/color]";  // nothing, when it is read as markup
    Varnis::Ref<Kavra::Data::Rows::PrixGame> tea;
    home.Server().WithPlayers([&](Gate::Server::Players& players) {
        Gate::Server::Player& ann = *players.All().front();
        ann.Role->name = name;
        Gate::Server::Flags::Set(ann, "fPrixPoints_3001", 50);
        tea = ann.Lobby().Tables().PrixGameTemplates.Get(3011);
    });
    const Changed unknown(tea->Id, 3999);
    const auto harvest = Kavra::Data::GameDataManager::Instance().PrixGameTemplates.Get(3021);
    const Changed<Varnis::Text> hours(harvest->OpenTime, "25:00-noon");

    OpenCup("ModeList/2", "SelectModePage/ModeList/0");
    EXPECT_EQ(player->Find("SelectModePage/ModeList").As<Kui::List>()->Count(), 2);
    EXPECT_EQ(player->Find("SelectModePage/ModeList/1/opTimeDes")->Text(), "");
    EXPECT_NE(log.find("cup 3999"), std::string::npos) << log;
    EXPECT_NE(log.find("cup 3021"), std::string::npos) << log;
    Until([&] { return player->Find("PrixTimingGamePage/_mainRankList").As<Kui::List>()->Count() == 1; });
    const auto best = player->Find("_mainRankList/0/PlayerNameTxt").As<Kui::TextField>();
    EXPECT_EQ(best->Text(), name);
    EXPECT_GT(best->TextSize().X, 0);
}

const Step kSteps[] = {
    {UITag::PrixGame,
     {"btn_prixGame", "ModeList/0", "SelectModePage/ModeList/0"},
     "ClassicGamePage/goBtn",
     UITag::CommonConfirm},
    {UITag::CommonConfirm,
     {"btn_prixGame", "ModeList/0", "SelectModePage/ModeList/0", "ClassicGamePage/goBtn"},
     kYes,
     {},
     "ClassicGamePage/goBtn"},
};

INSTANTIATE_TEST_SUITE_P(Prix, EveryStepTest, testing::ValuesIn(kSteps), NameOfStep);

}  // namespace
}  // namespace Quen
