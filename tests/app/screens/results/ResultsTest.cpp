#include "app/battle/session/GameManager.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/AudioMixerManager.h"
#include "app/screens/hud/GameTransitionArgs.h"
#include "app/ui/Lack.h"
#include "app/ui/dialogs/CommonRewardWnd.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/MatchModule.h"
#include "client/modules/RaceModule.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Graph.h"
#include "gate/server/Flags.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "gate/server/News.h"
#include "platform/window/ScriptedWindow.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "tables/sheets/KnownNumbers.h"
#include "tests/app/game/Evening.h"
#include "tests/app/screens/SilentServer.h"

namespace Quen {
namespace {

using namespace Kavra::Data::Info;
using Kavra::Data::GameDataManager;
using Kavra::Data::Proto::SeasonRaceItem;
using Varnis::MakeRef;
using Varnis::Ref;

// A player who has finished a game, and looks at its results.
class ResultsTest : public Evening {
protected:
    ResultsTest() {
        LogIn("Ann");
        OpenEverything();
        Data().GameMatchRoom = MakeRef<GameMatchRoomData>();
        Data().GameMatchRoom->GameMembers = MakeRef<Varnis::ArrayList<Ref<GameMember>>>();
        Add(GameGlobal::CharacterModule()->RoleInfo);
    }

    static Kavra::Client::Modules::GameDataModule& Data() { return *GameGlobal::Client()->GameDataModule; }

    // Opens all modes, until the server tells the player's real level.
    static void OpenEverything() { GameGlobal::CharacterModule()->RoleInfo->exp = 10'000'000; }

    static void Add(const Ref<QuenRoleInfo>& role) {
        const auto member = MakeRef<GameMember>();
        member->Role = role;
        member->IsAI = role != GameGlobal::CharacterModule()->RoleInfo;
        Data().GameMatchRoom->GameMembers->Add(member);
    }
    static void Add(const std::string& uuid, const std::string& number, const std::string& name) {
        const auto role = MakeRef<QuenRoleInfo>();
        role->uuid = uuid;
        role->digitID = number;
        role->name = name;
        Add(role);
    }

    void Open(UITag tag, const Ref<IArgs>& args = nullptr) {
        UIManager::Instance().OpenUI(tag, args);
        Frame();
    }
    Kui::Ref<Kui::Component> Find(const std::string& path) const {
        return player->Find(path).As<Kui::Component>();
    }
    std::string TextOf(const std::string& path) const { return player->Find(path)->Text(); }
    int PageOf(const std::string& component, const char* controller) const {
        return Find(component)->Controller(controller)->Selected();
    }
    bool Shows(const char* node) const {
        try {
            return player->Find(node)->IsOnScreen();
        } catch (const Varnis::InvalidOperationException&) {
            return false;
        }
    }
    void Seconds(double seconds) {
        const double end = application.Loop().GameSeconds() + seconds;
        Until([&] { return application.Loop().GameSeconds() >= end; });
    }
};

// ---- The way back

TEST_F(ResultsTest, LeadBackToWhereTheModeIsChosen) {
    struct Case {
        GameMode Mode;
        PlayerNumMode Number;
        std::vector<UITag> Way;
    };
    const std::vector<Case> cases = {
        {GameMode::RANK, PlayerNumMode::SINGLE, {UITag::GameAccounts, UITag::RankingRace}},
        {GameMode::RANK, PlayerNumMode::MULTIPLE, {UITag::GameAccounts, UITag::OrganizeRoom}},
        {GameMode::REST, PlayerNumMode::SINGLE, {UITag::RaceMode}},
        {GameMode::CLUB, PlayerNumMode::SINGLE, {UITag::Club}},
        // As for who has left his club, and with it the room.
        {GameMode::CLUB, PlayerNumMode::MULTIPLE, {UITag::Club}},
        {GameMode::CLUBCURLING, PlayerNumMode::SINGLE, {UITag::SimulationTraining}},
        {GameMode::CURLING, PlayerNumMode::MULTIPLE, {UITag::OrganizeRoom}},
        {GameMode::PrixTimingGame, PlayerNumMode::MULTIPLE, {UITag::PrixGame}},
        {GameMode::STORY, PlayerNumMode::SINGLE, {UITag::HUD}},
    };
    for (const Case& match : cases) {
        SCOPED_TRACE(static_cast<int>(match.Mode));
        Data().GameMode = match.Mode;
        Data().PlayerNumMode = match.Number;
        Open(UITag::GameChampion);
        const bool isRanked = match.Way.size() > 1;
        TapTo("fullscreen_bgBackBtn", isRanked ? UITag::GameAccounts : UITag::GameMultiCommonSuccess);
        if (isRanked) TapTo("accounts/closeBtn", UITag::GameMultiCommonSuccess);
        TapTo("MainContent/backBtn", match.Way.back());
        UIManager::Instance().CloseAll(true);
    }
}

TEST_F(ResultsTest, EnterAndSpaceLeadOn) {
    Data().GameMode = GameMode::RANK;
    Open(UITag::GameChampion);
    auto& window = dynamic_cast<Window::ScriptedWindow&>(application.Window());
    for (const auto& [key, next] : {std::pair(Window::Key::Space, UITag::GameAccounts),
                                    std::pair(Window::Key::Return, UITag::GameMultiCommonSuccess),
                                    std::pair(Window::Key::Space, UITag::RankingRace)}) {
        player->Pause();
        window.Strike(key);
        Until([&] { return IsOnTop(next); });
    }
}

// He stops for more than a second, and presses again just as a window comes.
TEST_F(ResultsTest, StayForWhoeverStillJumps) {
    const auto jump = [&] {
        dynamic_cast<Window::ScriptedWindow&>(application.Window()).Strike(Window::Key::Space);
        Seconds(1.1);
    };
    GameGlobal::Fire(Kavra::Client::EventConstants::OnGameOperate);
    jump();
    for (const UITag tag : {UITag::GameChampion, UITag::CommonReward}) {
        Open(tag);
        jump();
        EXPECT_TRUE(IsOnTop(tag)) << NameOf(tag);
    }
    jump();
    EXPECT_TRUE(IsOnTop(UITag::GameChampion));
}

TEST_F(ResultsTest, WhatComesIsHeard) {
    const auto effects = AudioMixerManager::Instance().Object().FindComponents<Engine::AudioSource>()[1];
    const auto hears = [&](const char* clip) {
        Until([&] { return effects->Clip && effects->Clip->Name() == clip; });
    };
    const auto reward = MakeRef<CommonRewardArgs>();
    reward->Rewards.push_back(MakeRef<Kavra::Data::Rows::Item>());
    reward->Rewards.back()->id = 2;
    reward->Rewards.back()->num = 1;
    Open(UITag::CommonReward, reward);
    hears("reward");
    TellLack(3, 1000);
    hears("error");
    Open(UITag::GameChampion);
    hears("champion");
    UIManager::Instance().CloseAll(true);
    Until([&] { return !effects->IsPlaying(); });
    Open(UITag::Chat);
    Tap("chat_text");
    dynamic_cast<Window::ScriptedWindow&>(application.Window()).Type("Hello");
    hears("type");
}

TEST_F(ResultsTest, GoByThemselvesAfterAMinute) {
    Data().GameMode = GameMode::REST;
    Open(UITag::GameMultiCommonSuccess);
    Open(UITag::RoleInfo);
    Seconds(70);
    EXPECT_TRUE(IsOnTop(UITag::RoleInfo)) << "one may read it to the end";
    UIManager::Instance().CloseUI(UITag::RoleInfo);
    Frame();
    Seconds(20);
    EXPECT_EQ(TextOf("MainContent/tipTxt"), "Back to town in 39 s");
    Tap("MainContent/currentRoundBtn");
    Tap("CouncilPlayer/bg/closeDialogBtn");
    Seconds(38);
    EXPECT_TRUE(IsOnTop(UITag::GameMultiCommonSuccess));
    Seconds(2);
    EXPECT_TRUE(IsOnTop(UITag::RaceMode));
}

TEST_F(ResultsTest, KnowTheRoundUntilTheyClose) {
    Data().GameMode = GameMode::CURLING;  // it keeps the window
    GameManager::Instance().CompletedRound = 2;
    Open(UITag::GameMultiCommonSuccess);
    Open(UITag::Setting);
    UIManager::Instance().CloseUI(UITag::Setting);
    EXPECT_EQ(PageOf("MainContent", "showRound"), 2);
    UIManager::Instance().CloseAll(true);
    Open(UITag::GameMultiCommonSuccess);
    EXPECT_EQ(PageOf("MainContent", "showRound"), 0);
}

TEST_F(ResultsTest, HaveATickForEachRoundThatOneHasPassed) {
    struct Case {
        int Round;  // of the last result
        bool IsPassed;
        int Ticks;
    };
    Data().GameMatchRoom->FixedMap = MakeRef<Varnis::Array<std::int32_t>>(3);
    for (const Case& last :
         {Case{0, false, 0}, Case{0, true, 1}, Case{1, false, 1}, Case{1, true, 2}, Case{2, false, 2}}) {
        BattleWay::Instance().SetRound(last.Round);
        MatchManager::Instance().Results.OnMultiResult({}, last.IsPassed);
        Open(UITag::GameMultiCommonSuccess);
        EXPECT_EQ(Shows("tick_1") + Shows("tick_2") + Shows("tick_3"), last.Ticks)
            << last.Round << " " << last.IsPassed;
        UIManager::Instance().CloseAll(true);
    }
    BattleWay::Instance().SetRound(0);
}

// ---- What others send

TEST_F(ResultsTest, ShowWhatMakesSenseOfABrokenMatch) {
    Add("twin", "2", "Twin");
    Add("twin", "2", "Twin");
    Add("marked", "3", "[color=#ff0000]Red[/color]\n[img]x[/img]");
    Add("long", "no number", std::string(10'000, 'x'));
    Data().GameMatchRoom->GameMembers->Add(nullptr);
    Data().GameMatchRoom->GameMembers->Add(MakeRef<GameMember>());
    for (int i = 0; i < 40; ++i) Add("p" + std::to_string(i), std::to_string(100 + i), "P");
    Data().GameMode = static_cast<GameMode>(99);
    Data().CurrentRoundData.SeasonRaceItem = MakeRef<SeasonRaceItem>();
    Data().CurrentRoundData.SeasonRaceItem->rank = 1;
    GameManager::Instance().CompletedRound = 77;
    Open(UITag::GameMultiCommonSuccess);
    EXPECT_EQ(TextOf("MainContent/coinAddTxt"), "+0");
    Tap("MainContent/currentRoundBtn");

    const auto list = player->Find("CouncilPlayer/playerList").As<Kui::List>();
    EXPECT_EQ(list->Count(), 32);
    const auto name = [&](int row) { return list->RowAt(row)->Child("playerNameTxt")->Text(); };
    EXPECT_EQ(name(0), "Ann");
    EXPECT_EQ(name(1), "Twin");
    EXPECT_EQ(name(2).find('\n'), std::string::npos);
    EXPECT_LE(name(3).size(), 32U);
    EXPECT_EQ(name(4), "P");
}

TEST_F(ResultsTest, ShowWhatTheLayoutSaysOfWhatNoSheetKnows) {
    constexpr int kUnknown = 987'654;
    // This window stays from one match to the next.
    Data().GameMode = GameMode::CURLING;
    const auto race = Data().CurrentRoundData.SeasonRaceItem = MakeRef<SeasonRaceItem>();
    for (const int rank : {1, kUnknown}) {
        race->rank = rank;
        Open(UITag::GameMultiCommonSuccess);
        EXPECT_EQ(TextOf("MainContent/coinAddTxt") == "+0", rank == kUnknown);
        EXPECT_EQ(TextOf("MainContent/addExpTxt") == "+0", rank == kUnknown);
        UIManager::Instance().CloseAll(true);
    }

    race->mapId = race->rank = kUnknown;
    race->GameMode = static_cast<GameMode>(99);
    home.Server().WithPlayers([&](Gate::Server::Players& players) {
        for (Gate::Server::Player* const player : players.All())
            player->Get<Kavra::Data::Proto::QuenRaceInfo>().RaceList->Add(race);
    });
    Open(UITag::CompetitionSeasonInfo);
    const auto records = player->Find("CompetitionSeason/RecordList").As<Kui::List>();
    Until([&] { return records->Count() == 1; });
    const auto layout = Kui::Root::Current().Packages().Create(records->RowAt(0)->Address());
    EXPECT_EQ(records->RowAt(0)->Child("mapIconLoader")->Icon(), layout->Child("mapIconLoader")->Icon());
}

TEST_F(ResultsTest, KnowNoChampionWhoWasNotThere) {
    Add("bob", "2", "Bob");
    Data().GameMode = GameMode::REST;
    const auto stranger = MakeRef<GameMember>();
    GameManager::Instance().ChampionRuntimePlayer = stranger;
    Open(UITag::GameChampion);
    EXPECT_EQ(TextOf("ChampionPlayerItem/playerNameTxt"), "");
    UIManager::Instance().CloseAll(true);

    GameManager::Instance().ChampionRuntimePlayer = (*Data().GameMatchRoom->GameMembers)[1];
    Open(UITag::GameChampion);
    EXPECT_EQ(TextOf("ChampionPlayerItem/playerNameTxt"), "Bob");
}

// The first place of the classic cup, by the tables: 240 points and 180 coins, 60 coins by letter, and
// 100 points for the board.
TEST_F(ResultsTest, ShowAllThatACupBrings) {
    Data().GameMode = GameMode::PrixTimingGame;
    Data().CurrentTeamTemplateId = 1001;
    const auto race = Data().CurrentRoundData.SeasonRaceItem = MakeRef<SeasonRaceItem>();
    race->rank = 1;
    race->isChampion = true;
    Open(UITag::GameMultiCommonSuccess);
    EXPECT_EQ(PageOf("MainContent", "isChampion"), 1);
    EXPECT_EQ(TextOf("MainContent/addExpTxt"), "+240");
    EXPECT_EQ(TextOf("MainContent/coinAddTxt"), "+180");
    const auto more = player->Find("MainContent/moreList").As<Kui::List>();
    std::vector<std::string> shown;
    for (int i = 0; i < more->Count(); ++i)
        shown.push_back(more->RowAt(i)->Child("num")->Text() +
                        (more->RowAt(i)->Controller("way")->Selected() == 1 ? " by letter" : ""));
    EXPECT_EQ(shown, (std::vector<std::string>{"+60 by letter", "+100"}));
}

TEST_F(ResultsTest, TellWhatSkillsHaveAdded) {
    home.Server().WithPlayers([](Gate::Server::Players& players) {
        using namespace Gate::Server;
        Gate::Server::Player& ann = *players.All().front();
        constexpr std::int32_t tenPercentMoreCoins = 8;
        Flags::Set(ann, GameDataManager::GetSkillFlagKey(tenPercentMoreCoins), 1);
        players.Lobby().On<RaceBegan>()(ann, RaceBegan{GameMode::REST, PlayerNumMode::SINGLE, 1, {1001}, 8});
        players.Lobby().On<RoundPlayed>()(ann, {0, 1, true});
        players.Lobby().On<RaceLeft>()(ann, {});
    });
    Data().GameMode = GameMode::REST;
    Data().CurrentRoundData.SeasonRaceItem = MakeRef<SeasonRaceItem>();
    Data().CurrentRoundData.SeasonRaceItem->rank = 1;
    Open(UITag::GameMultiCommonSuccess);
    Until([&] { return TextOf("MainContent/coinAddTxt") == "+132"; });
    EXPECT_EQ(TextOf("MainContent/coinSkillTxt"), "Skills +12");
    EXPECT_EQ(TextOf("MainContent/expSkillTxt"), "");

    // The answer may be lost with the connection.
    UIManager::Instance().CloseAll(true);
    {
        const SilentServer silent(home, "BattleMatchResultRequest");
        Open(UITag::GameMultiCommonSuccess);
        Until([&] { return silent.IsAsked(); });
        home.Server().Cut();
    }
    ComeBack();
    Until([&] { return TextOf("MainContent/coinSkillTxt") == "Skills +12"; });
}

// As when somebody leaves a match: the prize comes after its results.
TEST_F(ResultsTest, TheLevelGrowsWithThePrize) {
    Open(UITag::GameMultiCommonSuccess);
    home.Server().WithPlayers([](Gate::Server::Players& players) {
        using namespace Gate::Server;
        Bags::Give(*players.All().front(), Goods(Kavra::Data::Items::kExperience, 100),
                   Kavra::Data::ItemSourceEnum::GAME_REWARD);
    });
    UntilAllIsAnswered();
    EXPECT_EQ(TextOf("MainContent/levelTxt"), "2");
}

TEST_F(ResultsTest, WhoCameNextStandsBesideTheChampion) {
    Add("bob", "2", "Bob");
    Add("eve", "3", "Eve");
    auto& members = *Data().GameMatchRoom->GameMembers;
    for (const auto& member : members) member->Role->Avatar = GameGlobal::CharacterModule()->GetAvatarInfo();
    Data().GameMode = GameMode::REST;
    GameManager::Instance().ChampionRuntimePlayer = members[0];
    GameManager::Instance().RunnersUp = {members[2], nullptr};
    Open(UITag::GameChampion);
    const auto isThere = [&](const char* graph) {
        return static_cast<bool>(player->Find(graph).As<Kui::Graph>()->ShownNode());
    };
    Until([&] { return isThere("ChampionPlayerItem/roleGraph") && isThere("single/second"); });
    EXPECT_FALSE(isThere("single/third"));
}

TEST_F(ResultsTest, ASideWinsTogether) {
    for (const char* const number : {"11", "x", "12", "13", "14"}) Add(number, number, number);
    Data().GameMode = GameMode::CURLING;
    MatchManager::Instance().Results.passPlayerIds = {14, 11, 13, 999};
    GameManager::Instance().ChampionRuntimePlayer = Data().GameMatchRoom->GameMembers->AsSpan().back();
    Open(UITag::GameChampion);
    std::vector<std::string> names;
    for (int cell = 10; cell < 18; ++cell) {
        const std::string path = "team/playItem" + std::to_string(cell);
        if (!Shows(path.c_str())) break;
        names.push_back(TextOf(path + "/playerNameTxt"));
        EXPECT_EQ(PageOf(path, "showCrown"), cell == 10 ? 0 : 1);
    }
    EXPECT_EQ(names, (std::vector<std::string>{"14", "11", "13"}));
}

// ---- Ranks

class RankTest : public ResultsTest {
protected:
    void Show(std::int32_t score, std::int32_t segmentBefore) {
        GameGlobal::RaceModule()->RaceInfo->segmentScore = score;
        GameDataManager::Instance().SetPreSegment(segmentBefore);
        Open(UITag::GameAccounts);
        Until([&] { return Badge() != ""; });
    }
    // The name of the badge that the window shows in its scene.
    std::string Badge() const {
        const auto& object = player->Find("accounts/TierGraph").As<Kui::Graph>()->ShownObject();
        return object ? object->Name() : "";
    }
    int Effects() const {
        int count = 0;
        for (const char* const graph : {"accounts/FxGraph0", "accounts/FxGraph1", "accounts/FxGraph2"})
            count += Shows(graph) ? 1 : 0;
        return count;
    }
};

TEST_F(RankTest, TheEndOfARankIsTheBeginningOfTheNext) {
    struct Case {
        std::int32_t Score;
        const char *Name, *Progress, *Stars;
        int Page;
    };
    for (const Case& rank :
         {Case{149, "Pebble", "149/150", "X3", 3}, Case{150, "Leaf", "150/250", "X1", 1},
          Case{3199, "Sunshine", "3199/3200", "X5", 5}, Case{5000, "Comet", "5000", "X0", 0}}) {
        SCOPED_TRACE(rank.Score);
        Show(rank.Score, 0);
        EXPECT_EQ(TextOf("accounts/segTxt"), rank.Name);
        EXPECT_EQ(TextOf("accounts/progressTxt"), rank.Progress);
        EXPECT_EQ(TextOf("accounts/starNumTxt"), rank.Stars);
        EXPECT_EQ(PageOf("accounts", "showStar"), rank.Page);
        EXPECT_EQ(Effects(), 0);
        UIManager::Instance().CloseAll(true);
        UIManager::Instance().UnCacheUI(UITag::GameAccounts, true);
    }
}

TEST_F(RankTest, GoesUpWithThreeEffectsAndDownWithout) {
    Show(850, 10);
    EXPECT_NE(Badge().find("rank-wave"), std::string::npos);
    for (int effects : {1, 2, 3}) Until([&] { return Effects() == effects; });
    Until([&] { return Badge().find("rank-crystal") != std::string::npos; });
    Tap("accounts/closeBtn");
    UIManager::Instance().CloseAll(true);

    Show(849, 11);
    EXPECT_NE(Badge().find("rank-crystal"), std::string::npos);
    Until([&] { return Badge().find("rank-wave") != std::string::npos; });
    Seconds(6);
    EXPECT_NE(Badge().find("rank-wave"), std::string::npos);
    EXPECT_EQ(Effects(), 0);
}

TEST_F(RankTest, EachRewardHasItsCell) {
    GameGlobal::RaceModule()->RaceInfo->segmentScore = 1000;
    Open(UITag::GameReward);
    const auto cells = Find("Segment/rewardPackage");
    EXPECT_EQ(cells->ChildCount(), GameDataManager::Instance().SegmentRewardTemplates.Count());
    const auto page = [&](int cell, const char* controller) {
        return cells->ChildAt(cell).As<Kui::Component>()->Controller(controller)->Selected();
    };
    // The player has reached four of these ranks.
    Until([&] { return page(3, "showRewardGet") == 1 && page(4, "isGray") == 1; });
    // For the gift at the end of the season, the player has to race in it.
    const auto seasons = Find("CompetitionSeason/RewardList").As<Kui::List>();
    const auto hasPage = [&](int page) {
        for (int i = 0; i < seasons->Count(); ++i)
            if (const auto row = seasons->RowAt(i); row && row->Controller("isMine")->Selected() == page)
                return true;
        return false;
    };
    constexpr int kMine = 1, kWaits = 2;
    Until([&] { return hasPage(kWaits); });
    EXPECT_FALSE(hasPage(kMine));
    Tap("rewardPackage/reward0/RewardBtn");
    Until([&] { return page(0, "showGeted") == 1; });
    EXPECT_EQ(page(0, "showRewardGet"), 0);
    EXPECT_EQ(page(1, "showRewardGet"), 1);
    Tap("btn_close");  // of the window that shows the gift
    OpenEverything();
    TapTo("backBtn", UITag::RankingRace);
}

// ---- Games alone

class TimeTrialTest : public ResultsTest {
protected:
    void Finish(std::int64_t time, std::int32_t title, std::int32_t course = 1001) {
        Data().GameMode = GameMode::TIMING;
        Data().CurrentRoundData.CurrentMapId = course;
        MatchManager::Instance().Solo.IsTimed = true;
        GameGlobal::RaceModule()->RaceTime = time;
        GameGlobal::Client()->MatchModule->TitleIndex = title;
        Open(UITag::TimeingRaceAccounts);
    }
    bool HasEffect(const char* graph) const {
        return static_cast<bool>(player->Find(graph).As<Kui::Graph>()->ShownObject());
    }
};

TEST_F(TimeTrialTest, EachTitleHasItsEffect) {
    constexpr const char* Graphs[] = {"AccountsMain/newRecordEff", "AccountsMain/maxRecordEff",
                                      "AccountsMain/recordEff"};
    for (int title = 0; title < 3; ++title) {
        SCOPED_TRACE(title);
        Finish(83'456, title);
        EXPECT_EQ(TextOf("AccountsMain/LastCostTimeTxt"), "01:23.45");
        EXPECT_EQ(PageOf("AccountsMain", "ShowTitleIndex"), title);
        Until([&] { return HasEffect(Graphs[title]); });
        for (const char* const graph : Graphs) EXPECT_EQ(HasEffect(graph), graph == Graphs[title]);
        TapTo(title == 0 ? "AccountsMain/backBtn" : "AccountsMain/ConfBtn", UITag::TimingRace);
    }
}

TEST_F(TimeTrialTest, TheBestTimeIsThatOfTheCourse) {
    GameGlobal::RaceModule()->RaceInfo->TimeTrial->TimeTrialResult->Put(1001, 50'000);
    for (const auto& [course, best] : {std::pair(1001, "00:50.00"), {1002, "--:--.--"}}) {
        Finish(83'456, 2, course);
        EXPECT_EQ(TextOf("AccountsMain/BestHisTimeTxt"), best);
        TapTo("AccountsMain/ConfBtn", UITag::TimingRace);
    }
}

TEST_F(TimeTrialTest, TheWayOutEndsTheGameOrGoesOn) {
    int exits = 0;
    ClientFollower follower;
    struct Counter : Varnis::ListenerOwner {
        explicit Counter(int& count) : Count(count) {}
        void Hear() { ++Count; }
        int& Count;
    } counter(exits);
    follower.Register<&Counter::Hear>(Kavra::Client::EventConstants::OnPlayerActiveExit, &counter);

    Data().GameMode = GameMode::TIMING;
    Open(UITag::GameExit);
    TapTo("closeDialogBtn", UITag::HUD);
    EXPECT_EQ(exits, 0);
    Open(UITag::GameExit);
    TapTo("backBtn", UITag::TimingRace);
    EXPECT_EQ(exits, 1);
    Data().GameMode = GameMode::STORY;
    Open(UITag::GameExit);
    TapTo("backBtn", UITag::StoryMode);
    EXPECT_EQ(exits, 2);
}

// ---- The curtain

TEST_F(ResultsTest, TheCurtainClosesOpensAndTells) {
    std::vector<std::string> story;
    const auto half = [&](const char* name) { return player->Find(name)->Position(); };
    Open(UITag::GameTransition, MakeRef<GameTransitionArgs>(false, [&] {
             story.push_back("closed");
             EXPECT_EQ(half("upGroup"), Kui::Vector2());
             UIManager::Instance().CloseUI(UITag::GameTransition);
             UIManager::Instance().OpenUI(UITag::GameTransition, MakeRef<GameTransitionArgs>(true, [&] {
                                              story.push_back("open");
                                              EXPECT_EQ(half("downGroup"), Kui::Vector2(1000));
                                              UIManager::Instance().CloseUI(UITag::GameTransition);
                                          }));
         }));
    Until([&] { return IsOnTop(UITag::HUD); });
    EXPECT_EQ(story, (std::vector<std::string>{"closed", "open"}));
}

}  // namespace
}  // namespace Quen
