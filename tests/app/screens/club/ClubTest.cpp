#include "app/core/YiDunManager.h"
#include "app/ui/ClubWndArgs.h"
#include "client/modules/ClubModule.h"
#include "framework/uikit/lists/List.h"
#include "gate/server/Goods.h"
#include "tests/app/game/Evening.h"
#include "tests/app/screens/SilentServer.h"
#include "tests/app/screens/club/ClubFounder.h"

namespace Quen {
namespace {

using Gate::Server::KeptClub;
using Gate::Server::Player;
using Gate::Server::Players;
namespace Clubs = Gate::Server::Clubs;

const std::string kMembers = "leftTab/sortList/2";

class ClubTest : public Evening {
protected:
    ClubTest() { home.GiveRole("Ann"); }

    static Player& Ann(Players& players) {
        return *players.Find((*players.GetOrAdd("Ann").Roles)[0]->Info->uuid);
    }
    template <class Do>
    void With(Do action) {
        home.Server().WithPlayers([&](Players& players) { action(players, Ann(players)); });
    }
    void Open() {
        LogIn("Ann");
        UIManager::Instance().OpenUI(UITag::Club);
        Until([] { return IsOnTop(UITag::Club); });
    }

    static const Kui::Component& Window() { return *UIManager::Instance().GetUI(UITag::Club)->View(); }
    static std::string TextOf(const std::string& path) { return Window().Child(path)->Text(); }
    static bool ShowsPage(const char* page) {
        return Window().Controller("page_controller")->SelectedPage() == page;
    }
    static bool IsVisible(const char* part) { return Window().Child(part)->IsVisible(); }
    static Kui::Ref<Kui::List> List(const std::string& path) { return Window().Child<Kui::List>(path); }
};

// This works on any page of the window, and below any other window.
TEST_F(ClubTest, WhoeverIsPutOutSeesAllClubs) {
    With([](Players& players, Player& ann) {
        const auto club = FoundClub(AddRole(players.Lobby(), "Bea"), "Toads");
        club->Data->CaptainID = ann.Id();  // so that Ann sees all buttons
        Clubs::Join(ann, *club);
    });
    Open();
    const std::vector<std::vector<std::string>> ways = {
        {"btn_edit"},           {"btn_edit", "btn_change_logo"}, {"btn_notic_editor"},
        {"leftTab/sortList/1"}, {kMembers, "btn_apply"},         {"clubMatchBtn", "rankBtn"}};
    for (const auto& way : ways) {
        Until([] { return ShowsPage("overview"); });
        for (const std::string& tap : way) Tap(tap);
        With([](Players&, Player& ann) { Clubs::Leave(ann); });
        Until([] { return ShowsPage("list"); });
        for (const char* const part :
             {"ClubCreate", "ClubChangeLogo", "ClubModifyNotice", "ClubApplyList", "ClubMatch", "t1", "t2"})
            EXPECT_FALSE(IsVisible(part)) << part << " behind " << way.back();
        With([](Players& players, Player& ann) {
            const auto club = Clubs::All(players.Lobby())[0];
            club->Data->CaptainID = ann.Id();
            Clubs::Join(ann, *club);
        });
    }
}

TEST_F(ClubTest, WhatWasCheckedIsSent) {
    With([](Players&, Player& ann) {
        Gate::Server::Bags::Give(ann, Gate::Server::Goods(2, 1000),
                                 Gate::Server::Bags::ItemSourceEnum::GetAndNoShow);
    });
    Open();
    Tap("btn_create");
    player->Find("input_club_name/content")->SetText("Idiots");
    Tap("ClubCreate/btn_create");
    Until([] { return ShowsTip("That word is not kind. Try another."); });
    player->Find("input_club_name/content")->SetText("Toads");
    Tap("ClubCreate/btn_create");
    player->Find("input_club_name/content")->SetText("Idiots");
    Until([] { return ShowsPage("overview") && TextOf("t0/lb_name") == "Toads"; });
}

// A club may have levels that are gone from the sheets, and its leader may have filled in anything.
TEST_F(ClubTest, StrangeClubsHaveTheirRows) {
    const std::string strange = "[color=#ff0000]A\nB[/color]";
    With([&](Players& players, Player&) {
        const auto data = FoundClub(AddRole(players.Lobby(), "Bea"), strange)->Data;
        data->Level = 99;
        data->Logo = data->LogoBg = data->JoinLevel = data->AutoJoinLevel = 999;
        data->Notice = std::string(10'000, '\n') + "[img]";
        for (int i = 0; i < 250; ++i) {
            const std::string name = "Club " + std::to_string(i);
            FoundClub(AddRole(players.Lobby(), name), name);
        }
    });
    Open();
    Until([] { return List("ClubJoin/list")->Count() == 200; });
    EXPECT_LT(List("ClubJoin/list")->ChildCount(), 10) << "only what is in view";
    EXPECT_EQ(TextOf("ClubJoin/list/0/title"), "[color=#ff0000]A B[/color]");
    EXPECT_EQ(TextOf("ClubJoin/list/0/member"), "1");
    EXPECT_EQ(TextOf("ClubJoin/list/0/rank"), "");
    EXPECT_EQ(Window().Child("ClubJoin/list/0/club_logo/icon")->Icon(), "");
    EXPECT_EQ(TextOf("ClubJoin/captain_name"), "Bea");

    // A server may know no captain.
    (*GameGlobal::Client()->ClubModule->last_ClientQueryClubListResponse->s2c_list)[0]->Captain = nullptr;
    Tap("ClubJoin/list/1");
    EXPECT_TRUE(Window().Child("ClubJoin/captain_name")->IsOnScreen());
    Tap("ClubJoin/list/0");
    EXPECT_FALSE(Window().Child("ClubJoin/captain_name")->IsOnScreen());

    const auto search = [this](const char* name) {
        player->Find("input_club_id/content")->SetText(name);
        Tap("btn_search");
    };
    search("color");
    Until([] { return List("ClubJoin/list")->Count() == 1; });
    search("Club 24");
    Until([] { return List("ClubJoin/list")->Count() == 11; });
    search("nobody");
    Until([] {
        return Window().Child<Kui::Component>("ClubJoin")->Controller("showWhy")->SelectedPage() == "unfound";
    });
}

// He finds it without another tap, and writes on meanwhile.
TEST_F(ClubTest, ASearchGoesOnWhenTheConnectionIsBack) {
    With([](Players& players, Player&) {
        for (const char* const name : {"Toads", "Frogs"}) FoundClub(AddRole(players.Lobby(), name), name);
    });
    Open();
    Until([] { return List("ClubJoin/list")->Count() == 2; });
    const auto text = player->Find("input_club_id/content");
    text->SetText("Frogs");
    {
        const SilentServer silent(home, "ClientQueryClubListRequest");
        Tap("btn_search");
        Until([&] { return silent.IsAsked(); });
        home.Server().Cut();
    }
    text->SetText("Toa");
    ComeBack();
    Until([] { return List("ClubJoin/list")->Count() == 1; });
    EXPECT_EQ(TextOf("ClubJoin/name"), "Frogs");
    EXPECT_EQ(text->Text(), "Toa");
}

TEST_F(ClubTest, WhoeverWantsAllClubsWhileHeSearchesSeesAll) {
    With([](Players& players, Player&) {
        for (const char* const name : {"Toads", "Frogs"}) FoundClub(AddRole(players.Lobby(), name), name);
    });
    Open();
    Until([] { return List("ClubJoin/list")->Count() == 2; });
    player->Find("input_club_id/content")->SetText("Frogs");
    ASSERT_TRUE(TryTap("btn_search"));
    ASSERT_TRUE(TryTap("btn_fresh"));
    UntilAllIsAnswered();
    EXPECT_EQ(List("ClubJoin/list")->Count(), 2);
}

// Stars arrive while the list of members is open, and while the window is closed.
TEST_F(ClubTest, StarsArriveWithoutAQuestion) {
    With([](Players& players, Player& ann) {
        const auto club = FoundClub(ann, "Toads");
        Clubs::Join(AddRole(players.Lobby(), "Bea"), *club);
    });
    Open();
    Tap(kMembers);
    Until([] { return List("t2/list")->Count() == 2; });
    const auto earn = [this](std::int64_t stars) {
        With([stars](Players& players, Player&) {
            Player& bea = *players.Find((*players.GetOrAdd("Bea").Roles)[0]->Info->uuid);
            Gate::Server::Bags::Give(bea, Gate::Server::Goods(9, stars),
                                     Gate::Server::Bags::ItemSourceEnum::GAME_REWARD);
        });
    };
    std::vector<std::string> asked;
    const Varnis::Subscription requests = GameGlobal::Client()->GameSession().OnRequestStart.Subscribe(
        [&](const std::string&, const auto& request, const auto&) {
            // The lobby asks for other things meanwhile.
            const std::string name(request->GetType().Name());
            if (name.find("Club") != std::string::npos || name.find("Snap") != std::string::npos)
                asked.push_back(name);
        });
    earn(30);
    Until([] { return TextOf("t2/list/1/weekly_point") == "30"; });
    EXPECT_EQ(asked, std::vector<std::string>());
    Tap("closeButton");
    Until([] { return !IsOpen(UITag::Club); });
    asked.clear();
    earn(30);
    Until([] { return GameGlobal::Client()->ClubModule->ClubData->WeekScore == 60; });
    EXPECT_EQ(asked, std::vector<std::string>());
}

TEST_F(ClubTest, OnlyAClubThatHasRacedHasAPlace) {
    With([](Players&, Player& ann) { FoundClub(ann, "Toads"); });
    Open();
    Tap("clubMatchBtn");
    const auto shows = [](const char* place, const char* medal) {
        return TextOf("ClubMatch/clubRank") == place &&
               Window().Child<Kui::Component>("ClubMatch")->Controller("medal")->SelectedPage() == medal;
    };
    Until([&] { return shows("–", "other"); });
    With([](Players&, Player& ann) {
        Gate::Server::Bags::Give(ann, Gate::Server::Goods(9, 30),
                                 Gate::Server::Bags::ItemSourceEnum::GAME_REWARD);
    });
    Until([&] { return shows("1", "gold"); });
}

// Ann's club takes the lead while she looks, and loses it before she opens the rankings.
TEST_F(ClubTest, ThePlaceInTheContestIsTheLatest) {
    const auto setFrogs = [this](std::uint32_t points) {
        With([points](Players& players, Player&) {
            Clubs::All(players.Lobby())[0]->Data->WeekGamePoints = points;
        });
    };
    With([](Players& players, Player& ann) {
        FoundClub(AddRole(players.Lobby(), "Bea"), "Frogs");
        FoundClub(ann, "Toads");
    });
    setFrogs(5);
    Open();
    Tap("clubMatchBtn");
    Until([] { return TextOf("ClubMatch/clubRank") == "–"; });
    With([](Players&, Player& ann) {
        Gate::Server::Bags::Give(ann, Gate::Server::Goods(9, 30),
                                 Gate::Server::Bags::ItemSourceEnum::GAME_REWARD);
    });
    Until([] { return TextOf("ClubMatch/clubRank") == "1"; });
    setFrogs(50);
    Tap("rankBtn");
    const auto shows = [](const char* place) {
        return TextOf("ClubMatch/ClubBattleInfo/ClubBattleSelfItem/rankTxt") == place;
    };
    Until([&] { return shows("2"); });
    home.Server().Cut();
    setFrogs(5);
    ComeBack();
    Until([&] { return shows("1"); });
    setFrogs(50);
    Tap("ClubBattleInfo/closeButton");
    Until([] { return TextOf("ClubMatch/clubRank") == "2"; });
}

// The ranking that the server sends ends at place 100.
TEST_F(ClubTest, AClubBehindThemAllStillSeesItselfAndItsReward) {
    With([](Players& players, Player& ann) {
        FoundClub(ann, "Toads")->Data->WeekGamePoints = 1;
        for (int i = 0; i < 100; ++i) {
            const std::string name = "Club " + std::to_string(i);
            FoundClub(AddRole(players.Lobby(), name), name)->Data->WeekGamePoints = 2;
        }
    });
    Open();
    Tap("clubMatchBtn");
    Tap("rankBtn");
    Until([] { return TextOf("ClubMatch/ClubBattleInfo/ClubBattleSelfItem/playername") == "Ann"; });
    Tap("ClubBattleInfo/closeButton");
    Tap("rewardInfoBtn");
    const auto rewards = List("ClubMatch/ClubRewardInfo/rewardlist");
    rewards->ScrollToRow(rewards->Count() - 1);
    Until([&] { return rewards->RowAt(rewards->Count() - 1)->Controller("isSelf")->Selected() == 1; });
}

TEST_F(ClubTest, ChestsCountTheStarsOfAllAndSayHowMany) {
    With([](Players& players, Player& ann) {
        Clubs::Join(AddRole(players.Lobby(), "Bea"), *FoundClub(ann, "Toads"));
    });
    Open();
    Tap("leftTab/sortList/1");
    With([](Players& players, Player& ann) {
        Player& bea = *players.Find((*players.GetOrAdd("Bea").Roles)[0]->Info->uuid);
        for (const auto& [member, stars] : {std::pair(&ann, 30), std::pair(&bea, 80)})
            Gate::Server::Bags::Give(*member, Gate::Server::Goods(9, stars),
                                     Gate::Server::Bags::ItemSourceEnum::GAME_REWARD);
    });
    Until([] { return TextOf("t1/weekActityTxt") == "110"; });
    EXPECT_EQ(TextOf("t1/ownTxt"), "Mine: 30");
    EXPECT_EQ(TextOf("t1/actityRankTxt"), "Place 2");
    UntilAllIsAnswered();  // the chests are known
    Tap("item1");
    Until([] { return ShowsTip("Earn 200 club stars this week"); });
}

// A player who was put out has no reward to take in the club, and no contest to come back to.
TEST_F(ClubTest, WhoeverIsPutOutDuringARaceHasNothingToTake) {
    const auto hasDot = [] {
        const auto door = UIManager::Instance().GetUI(UITag::HUD)->View()->Child<Kui::Component>("btn_club");
        const auto dot = door->TryChild("red_dot");
        return dot && dot->IsVisible();
    };
    With([](Players&, Player& ann) { FoundClub(ann, "Toads"); });
    LogIn("Ann");
    With([](Players&, Player& ann) {
        Gate::Server::Bags::Give(ann, Gate::Server::Goods(9, 120),
                                 Gate::Server::Bags::ItemSourceEnum::GAME_REWARD);
    });
    Until(hasDot);
    With([](Players&, Player& ann) { Clubs::Leave(ann); });
    Until([&] { return !hasDot(); });
    UIManager::Instance().OpenUI(UITag::Club,
                                 Varnis::MakeRef<ClubWndArgs>(ClubWndArgs::ClubWndOpenType::ClubMatch));
    Until([] { return ShowsPage("list"); });
}

TEST_F(ClubTest, WhoWasRefusedDoesNotComeBackWithALateList) {
    With([](Players& players, Player& ann) {
        const auto club = FoundClub(ann, "Toads");
        for (const char* const name : {"Bea", "Cyd"})
            club->Applicants->Add(AddRole(players.Lobby(), name).Id());
    });
    Open();
    Tap(kMembers);
    Tap("t2/btn_apply");
    Until([&] { return CanTap("ClubApplyList/list/1/btn_refuse"); });
    const auto module = GameGlobal::Client()->ClubModule;
    // The list is on its way when Ann refuses the first applicant.
    static_cast<void>(module->OnClubApplyChanged.InvokeAsync());
    player->Tap("ClubApplyList/list/0/btn_refuse");
    // The server answers in order, so both answers are there before this one.
    const auto behind = module->ClientGetApplyList();
    Until([&] { return behind.IsCompleted(); });
    EXPECT_EQ(List("ClubApplyList/list")->Count(), 1);
}

TEST_F(ClubTest, WhoIsThereWhenAWeekEndsSeesTheNewChampion) {
    const auto win = [this](const char* name, std::uint32_t points) {
        With([&](Players& players, Player& ann) {
            FoundClub(AddRole(players.Lobby(), name), name)->Data->LastWeekGamePoints = points;
            if (const auto own = Clubs::Of(ann)) Clubs::TellAll(players.Lobby(), *own);
        });
    };
    With([](Players&, Player& ann) { FoundClub(ann, "Toads"); });
    Open();
    win("Frogs", 10);
    Until([] { return TextOf("t0/championClubName") == "Frogs"; });
    win("Newts", 20);
    Until([] { return TextOf("t0/championClubName") == "Newts"; });
}

// The page stays below another window, and the first one comes again after the window has closed.
TEST_F(ClubTest, APageStaysUntilTheWindowCloses) {
    With([](Players&, Player& ann) { FoundClub(ann, "Toads"); });
    Open();
    Tap(kMembers);
    UIManager::Instance().OpenUI(UITag::Setting);
    Until([] { return IsOnTop(UITag::Setting); });
    UIManager::Instance().CloseUI(UITag::Setting);
    Until([] { return IsOnTop(UITag::Club); });
    EXPECT_TRUE(ShowsPage("members"));
    UIManager::Instance().CloseUI(UITag::Club);
    UIManager::Instance().OpenUI(UITag::Club);
    Until([] { return ShowsPage("overview"); });
}

}  // namespace
}  // namespace Quen
