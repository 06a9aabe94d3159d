#include <future>

#include "app/core/UITag.h"
#include "app/screens/modes/Starts.h"
#include "app/ui/OrganizeRoomArgs.h"
#include "client/modules/GameTeamModule.h"
#include "client/modules/RaceModule.h"
#include "client/modules/TeamModule.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Graph.h"
#include "gate/server/Flags.h"
#include "gate/server/MatchRooms.h"
#include "simulation/headless/CoursePlayer.h"
#include "tests/app/battle/session/BattleEvening.h"
#include "tests/app/screens/SilentServer.h"

namespace Quen {
namespace {

// Gives Ann a role to whom all modes are open, and who is near the next rank.
void GiveExperiencedRole(HomeServer& home) {
    home.GiveRole("Ann");
    home.Server().WithPlayers([](Gate::Server::Players& players) {
        for (Gate::Server::Player* const player : players.All()) {
            player->Role->exp = 10'000'000;
            player->Get<Kavra::Data::Proto::QuenRaceInfo>().segmentScore = 145;
        }
    });
}

// A player who chooses a mode by taps, runs, and comes back to where she began.
class RoadsTest : public BattleEvening {
protected:
    RoadsTest() : BattleEvening("") {
        GiveExperiencedRole(home);
        LogIn("Ann");
        Fight::BattleRuns::Instance().Runners().Callbacks().PollInput.Add([this](Lockstep::InputPoll& poll) {
            const auto& frame = static_cast<const Simulation::Frame&>(*poll.Game.PredictedFrame());
            poll.Set(runner_.Play(frame, poll.Player));
        });
        called_.Register<&RoadsTest::OnCalled>(EventConstants::OnGameMatchRoomCreateDetsimRoom, this);
    }

    std::string TextOf(const std::string& path) const { return player->Find(path)->Text(); }

    // Runs through the whole match. A busy machine may need longer than a minute for it, but not for ten
    // seconds.
    void RunTo(UITag results) {
        for (bool isThere = false; !isThere;) {
            int steps = 0;
            PassUntil([&] {
                isThere = IsOnTop(results);
                return isThere || ++steps == 40;
            });
        }
    }

    std::vector<std::int32_t> courses;  // of the next match; those of the server when nothing is said

private:
    void OnCalled() {
        if (!courses.empty()) MakeSmall(courses);
    }

    Simulation::CoursePlayer runner_;
    ClientFollower called_;
};

TEST_F(RoadsTest, ARankedRaceLeadsToTheNextRankAndItsGift) {
    constexpr std::int32_t known = 1003;  // a course on which the player is fast
    courses = {known, known, known};
    TapTo("btn_battle", UITag::RaceMode);
    TapTo("Content/RankingBtn", UITag::RankingRace);
    Until([&] { return TextOf("SegmentTxt") == "Pebble"; });
    TapTo("sngleRaceBtn", UITag::Match);
    RunTo(UITag::GameChampion);
    TapTo("fullscreen_bgBackBtn", UITag::GameAccounts);
    TapTo("accounts/closeBtn", UITag::GameMultiCommonSuccess);
    TapTo("MainContent/backBtn", UITag::RankingRace);
    Until([&] { return TextOf("SegmentTxt") == "Leaf"; });

    TapTo("LastRewardBtn", UITag::GameReward);
    const std::string gift = "rewardPackage/reward1/RewardBtn";
    Tap(gift);
    TapTo("btn_close", UITag::GameReward);
    Until([&] { return !CanTap(gift); });
    TapTo("backBtn", UITag::RankingRace);
    TapTo("CompetitionSeasonBtn", UITag::CompetitionSeasonInfo);
    TapTo("backBtn", UITag::RankingRace);
    TapTo("BackBtn", UITag::RaceMode);
}

TEST_F(RoadsTest, APlayerWithAGiftForHisRankIsLedThere) {
    UntilAllIsAnswered();
    TapTo("btn_battle", UITag::RaceMode);
    EXPECT_TRUE(player->Find("Content/RankingBtn").Cast<Kui::Component>()->TryChild("red_dot"));
}

TEST_F(RoadsTest, ATrainingIsAMatchOnTheIceAndCountsOnce) {
    TapTo("btn_battle", UITag::RaceMode);
    TapTo("Content/MatchBtn", UITag::SimulationTraining);
    // The list waits for the server.
    const auto hasTries = [&](const char* left) {
        return CanTap("btn_onclick") && TextOf("ModeList/0/remainTime") == left;
    };
    Until([&] { return hasTries("3"); });
    Tap("btn_onclick");
    TapTo("Btn_StartMatch", UITag::Match);
    const auto graph = [&](const char* name) { return player->Find(name).As<Kui::Graph>(); };
    PassUntil([&] { return graph("fullscreen_bg_success")->ShownObject(); });
    EXPECT_TRUE(graph("fullscreen_bg_scene")->ShownNode()) << "the stars fly above the planet";
    RunTo(UITag::GameChampion);
    EXPECT_EQ(Data().CurrentRoundData.CurrentMapId, 2001);
    TapTo("fullscreen_bgBackBtn", UITag::GameMultiCommonSuccess);
    std::vector<std::string> stops;
    for (const std::string stop : {"stop_1", "stop_2", "stop_3"})
        if (const auto node = player->Find("MainContent/" + stop); node->IsOnScreen())
            stops.push_back(node->Icon());
    EXPECT_EQ(stops, std::vector<std::string>{"ui://GameMultiCommonSuccessPackage/stop_sun"})
        << "there is one round, and she has run it";
    TapTo("MainContent/backBtn", UITag::SimulationTraining);
    Until([&] { return hasTries("2"); });
}

// ---- What the windows of these modes tell

class ModesTest : public Evening {
protected:
    ModesTest() {
        GiveExperiencedRole(home);
        LogIn("Ann");
    }
    void OpenRoom() {
        TapTo("btn_battle", UITag::RaceMode);
        Tap("Content/RestBtn");
        TapTo("BranchSelectPop/GroupBtn", UITag::OrganizeRoom);
    }
    void OpenRoomOnTheIce() {
        TapTo("btn_battle", UITag::RaceMode);
        TapTo("Content/MatchBtn", UITag::SimulationTraining);
        Tap("btn_onclick");
        TapTo("Btn_EnterGroup", UITag::OrganizeRoom);
    }
    bool IsSearching() {
        bool isWaiting = false;
        home.Server().WithPlayers([&](Gate::Server::Players& players) {
            const auto& rooms = players.Lobby().Get<Gate::Server::MatchRooms>();
            isWaiting = rooms.IsWaiting(players.All().front()->Id());
        });
        return isWaiting;
    }
    // Searches alone, and loses the line before she hears that the search has begun.
    void SearchUnheard() {
        TapTo("btn_battle", UITag::RaceMode);
        TapTo("Content/RankingBtn", UITag::RankingRace);
        const SilentServer silent(home, "CLStartMultipleMatchReq");
        Tap("sngleRaceBtn");
        Until([this] { return IsSearching(); });
        home.Server().Cut();
    }
    // Opens the window, and waits until the card of the season shows these dates.
    void OpenAndRead(const std::string& dates) {
        UIManager::Instance().OpenUI(UITag::RankingRace);
        Until([&] { return CanTap("BackBtn") && player->Find("seasonOpenTimeTxt")->Text() == dates; });
    }
};

TEST_F(ModesTest, TheNextSeasonShowsInTheOpenWindowAndInTheNextOne) {
    home.Server().Advance(Varnis::DateTime(2025, 5, 31, 3) - Gate::Server::kUsualEvening);
    OpenAndRead("1 March\nto 31 May");
    home.Server().Advance(Varnis::TimeSpan::FromDays(1));
    Until([&] { return player->Find("seasonOpenTimeTxt")->Text() == "1 June\nto 31 August"; });
    TapTo("BackBtn", UITag::RaceMode);
    home.Server().Advance(Varnis::TimeSpan::FromDays(92));
    OpenAndRead("1 September\nto 30 November");
}

TEST_F(ModesTest, WhoComesBackFromARoomIsNotAskedAgainWithWhomToRace) {
    OpenRoom();
    TapTo("backBtn", UITag::RaceMode);
    TapTo("ContentBackBtn", UITag::HUD);
}

TEST_F(ModesTest, ARoomForARaceSaysSoAfterOneOnTheIceToo) {
    OpenRoomOnTheIce();
    TapTo("backBtn", UITag::SimulationTraining);
    OpenRoomFor(GameMode::REST);
    Until([] { return IsOnTop(UITag::OrganizeRoom); });
    EXPECT_EQ(player->Find("OrganizeRoomWnd/backBtn")->Text(), "Casual race");
}

// What the lobby tells her of the first room arrives when the second one is open.
TEST_F(ModesTest, WhoLeavesARoomForAnotherOnASlowLineStaysInIt) {
    std::future<void> sleep;
    std::promise<void> morning;
    sleep = std::async(std::launch::async, [&, comes = morning.get_future().share()] {
        home.Server().WithPlayers([&](auto&) { comes.wait(); });
    });
    OpenRoomFor(GameMode::REST);
    TapTo("backBtn", UITag::RaceMode);
    OpenRoomFor(GameMode::REST);
    morning.set_value();
    UntilAllIsAnswered();
    EXPECT_TRUE(IsOnTop(UITag::OrganizeRoom));
}

TEST_F(ModesTest, WhoWaitsInARoomCanTalk) {
    OpenRoom();
    TapTo("chatBar/btn_chat", UITag::Chat);
    TapTo("btn_close", UITag::OrganizeRoom);
}

TEST_F(ModesTest, CoursesRollBehindTheirFrameOnAHighScreenToo) {
    Kui::Root::Current().SetScreen({.size = {1440, 1080}});
    GameGlobal::GameDataModule()->CurrentRoundData.CurrentMapId = 1011;
    UIManager::Instance().OpenUI(UITag::MapRandom);
    Until([] { return IsOnTop(UITag::MapRandom); });
    const auto middle = [this](const char* path) {
        const auto node = player->Find(path);
        return node->ToScreen(node->Size() / 2).Y;
    };
    EXPECT_NEAR(middle("items"), middle("currentMapItem"), 10);
}

TEST_F(ModesTest, WhoGoesBeforeTheAnswerIsLedIntoNoMatch) {
    struct Way {
        UITag Window;
        std::vector<std::string> Taps;  // from the hub
        std::string Start;
        std::string Close;  // closes the whole window when it is empty
    };
    const Way ways[] = {
        {UITag::RaceMode, {"btn_battle", "Content/RestBtn"}, "SingleBtn", ""},
        {UITag::RaceMode,
         {"btn_battle", "Content/RestBtn"},
         "SingleBtn",
         "BranchSelectPop/bg/closeDialogBtn"},
        {UITag::SimulationTraining,
         {"btn_battle", "Content/MatchBtn", "btn_onclick"},
         "Btn_StartMatch",
         "SelectModePopup/bg/closeDialogBtn"},
    };
    for (const std::string request : {"CLCreateSingleGameTeamReq", "CLStartMultipleMatchReq"})
        for (const Way& way : ways) {
            SCOPED_TRACE(way.Start + " " + way.Close + " " + request);
            for (const std::string& tap : way.Taps) Tap(tap);
            Until([&] { return CanTap(way.Start); });
            {
                const SilentServer silent(home, request);
                Tap(way.Start);
                Until([&] { return silent.IsAsked(); });
                if (!way.Close.empty()) Tap(way.Close);
            }
            if (way.Close.empty()) UIManager::Instance().CloseUI(way.Window);
            UntilAllIsAnswered();
            EXPECT_FALSE(IsSearching());
            if (!way.Close.empty()) {
                EXPECT_TRUE(IsOnTop(way.Window));
                // She can search again at once.
                Tap(way.Taps.back());
                TapTo(way.Start, UITag::Match);
                EXPECT_TRUE(IsSearching());
                TapTo("cancelBtn", way.Window);
                UIManager::Instance().CloseUI(way.Window);
            }
            Until([] { return IsOnTop(UITag::HUD); });
        }
}

TEST_F(ModesTest, WhoMissedThatHisSearchHasBegunSeesIt) {
    SearchUnheard();
    ComeBack();
    Until([] { return IsOnTop(UITag::Match); });
}

// She chose a room when her line was dead already.
TEST_F(ModesTest, WhoEndsSuchASearchGetsTheRoomThatSheChose) {
    SearchUnheard();
    TapTo("teamRaceBtn", UITag::OrganizeRoom);
    ComeBack();
    Until([] { return IsOnTop(UITag::Match); });
    TapTo("cancelBtn", UITag::OrganizeRoom);
    UntilAllIsAnswered();
    const auto team = GameGlobal::Client()->GameTeamModule->GameTeam();
    EXPECT_EQ(team->PlayerNumMode, Kavra::Data::Info::PlayerNumMode::MULTIPLE);
}

// On the ice a match has a single round, after which she would leave the race.
TEST_F(ModesTest, WhoseSearchGoesOnRacesWhateverSheChoseMeanwhile) {
    SearchUnheard();
    GameGlobal::GameDataModule()->GameMode = GameMode::CURLING;
    ComeBack();
    Until([this] {
        home.Server().Advance(Varnis::TimeSpan::FromSeconds(1));
        return BattleWay::Instance().Phase() == BattlePhase::Entering;
    });
    EXPECT_EQ(GameGlobal::GameDataModule()->GameMode, GameMode::RANK);
}

// Then her team does not search any more when she is back.
TEST_F(ModesTest, WhoseRaceHasBegunWithoutHerRacesWhateverSheChoseMeanwhile) {
    SearchUnheard();
    ComeBack();
    Until([this] {
        home.Server().Advance(Varnis::TimeSpan::FromSeconds(1));
        bool hasBegun = false;
        home.Server().WithPlayers([&](Gate::Server::Players& players) {
            auto& rooms = players.Lobby().Get<Gate::Server::MatchRooms>();
            hasBegun = rooms.HasCreatedBattle(players.All().front()->Id());
        });
        return hasBegun;
    });
    using Kavra::Data::Info::GameTeamState;
    const auto& team = GameGlobal::Client()->GameTeamModule->GameTeam();
    Until([&] { return team->GameTeamState == GameTeamState::FREE; });
    home.Server().Cut();
    GameGlobal::GameDataModule()->GameMode = GameMode::CURLING;
    ComeBack();
    Until([] { return BattleWay::Instance().Phase() == BattlePhase::Entering; });
    EXPECT_EQ(GameGlobal::GameDataModule()->GameMode, GameMode::RANK);
}

// The lobby still has the team in which she searched alone.
TEST_F(ModesTest, WhoseRoomWasNeverOpenedChoosesAgain) {
    TapTo("btn_battle", UITag::RaceMode);
    TapTo("Content/RankingBtn", UITag::RankingRace);
    TapTo("sngleRaceBtn", UITag::Match);
    TapTo("cancelBtn", UITag::RankingRace);
    home.Server().Cut();
    TapTo("teamRaceBtn", UITag::OrganizeRoom);
    ComeBack();
    UntilAllIsAnswered();
    EXPECT_FALSE(IsOpen(UITag::OrganizeRoom));
}

TEST_F(ModesTest, ATeamOnTheIceSeesWhetherItIsSearchingWhateverItLooksAt) {
    OpenRoomOnTheIce();
    Tap("startMatchBtn");
    Until([this] { return CanTap("cancleMatchBtn"); });
    UntilAllIsAnswered();  // a start is two requests, and the second one would begin an ended search anew
    UIManager::Instance().OpenUI(UITag::Email);
    Until([] { return IsOnTop(UITag::Email); });
    UIManager::Instance().CloseUI(UITag::Email);
    Tap("cancleMatchBtn");
    Until([this] { return CanTap("startMatchBtn"); });

    // A friend can end the search while she reads.
    Tap("startMatchBtn");
    Until([this] { return CanTap("cancleMatchBtn"); });
    UntilAllIsAnswered();
    UIManager::Instance().OpenUI(UITag::Email);
    home.Server().WithPlayers([](Gate::Server::Players& players) {
        players.Lobby().Get<Gate::Server::MatchRooms>().LeaveQueue(players.All().front()->Id());
    });
    UntilAllIsAnswered();
    EXPECT_TRUE(IsOnTop(UITag::Email));
    UIManager::Instance().CloseUI(UITag::Email);
    Until([this] { return CanTap("startMatchBtn"); });
    TapTo("backBtn", UITag::SimulationTraining);
}

TEST_F(ModesTest, WhoHasTrainedEnoughHearsSo) {
    home.Server().WithPlayers([](Gate::Server::Players& players) {
        for (Gate::Server::Player* const player : players.All())
            Gate::Server::Flags::Set(*player, "dTrainings", 3);
    });
    UIManager::Instance().OpenUI(UITag::SimulationTraining);
    Tap("btn_onclick");
    Tap("Btn_StartMatch");
    Until([] { return ShowsTip("No tries left today. Come back tomorrow!"); });
    EXPECT_TRUE(IsOnTop(UITag::SimulationTraining));
}

TEST_F(ModesTest, WhoIsNotLetIntoATrainingRoomHearsSo) {
    UIManager::Instance().OpenUI(UITag::SimulationTrainRoom, Varnis::MakeRef<OrganizeRoomArgs>("77"));
    Until([] { return ShowsTip("You could not join the room. Try again?"); });
    EXPECT_TRUE(IsOnTop(UITag::HUD));
    // The window can be opened again, and then leads into a room of the player's own.
    UIManager::Instance().OpenUI(UITag::SimulationTrainRoom);
    const auto places =
        UIManager::Instance().GetUI(UITag::SimulationTrainRoom)->View()->Child<Kui::List>("teamMemberList");
    Until([&] { return places->RowAt(0) && places->RowAt(0)->Child("playerNameTxt")->Text() == "Ann"; });
}

TEST_F(ModesTest, WhoWasCutOffIsStillInTheTrainingRoom) {
    UIManager::Instance().OpenUI(UITag::SimulationTrainRoom);
    Until([&] { return CanTap("prepareBtn"); });
    const auto isOpen = [&] {
        const auto room = GameGlobal::Client()->TeamModule->C2S_SearchTeam("1");
        Until([&] { return room.IsCompleted(); });
        return room.GetResult()->team != nullptr;
    };
    EXPECT_TRUE(isOpen());
    home.Server().Cut();
    ComeBack();
    EXPECT_TRUE(isOpen());
    EXPECT_TRUE(IsOnTop(UITag::SimulationTrainRoom));
}

TEST_F(ModesTest, WhoHasNoRacesYetIsLedToTheFirst) {
    UIManager::Instance().OpenUI(UITag::CompetitionSeasonInfo);
    TapTo("raceBtn", UITag::RaceMode);
}

}  // namespace
}  // namespace Quen
