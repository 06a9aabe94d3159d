#include "client/modules/FriendModule.h"
#include "framework/uikit/lists/List.h"
#include "gate/households/Household.h"
#include "gate/server/Friends.h"
#include "gate/server/Lobby.h"
#include "gate/server/News.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/rank/Rankings.schema.h"
#include "protocol/messages/role/Progress.schema.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

using Gate::Server::LobbyServer;
using Gate::Server::Players;
using Kavra::Data::Info::QuenRankInfo;
using Kavra::Data::Proto::QuenRaceInfo;

constexpr std::array kBoards = {"segment", "level", "achieve", "like", "likeWeek"};

class RankingListTest : public Evening {
protected:
    RankingListTest() { home.GiveRole("Ann"); }

    // Gives all runners a value on each board, the highest one to the first.
    void AddRunners(int count) {
        home.Server().WithPlayers([count](Players& players) {
            for (int i = 0; i < count; ++i) {
                const std::string name = "Runner " + std::to_string(i);
                players.Lobby().On<Gate::Server::RoleBegan>()(
                    players.AddRole(players.GetOrAdd(name), name, 0), Gate::Server::RoleBegan{});
            }
            std::int32_t score = 10'000;
            for (Gate::Server::Player* const one : players.All()) {
                if (one->Role->name == "Ann") continue;
                one->Get<QuenRaceInfo>().segmentScore = one->Get<QuenRankInfo>().Like = --score;
                one->Get<QuenRankInfo>().LikeWeek = score;
                one->Get<QuenRankInfo>().LikeWeekTime = players.Lobby().Clock.Seconds();
                one->Get<Kavra::Data::Info::AchievementData>().AchievePoint = score;
                one->Role->exp = score;
            }
        });
    }
    void Open() {
        LogIn("Ann");
        TapTo("btn_rank", UITag::RankingList);
    }

    static const Kui::Component& Window() { return *UIManager::Instance().GetUI(UITag::RankingList)->View(); }
    static Kui::Ref<Kui::List> List(const std::string& board) {
        return Window().Child<Kui::List>(board + "/playerList");
    }
    void WaitForRows(const std::string& board, int count) {
        Until([&] { return List(board)->Count() == count; });
    }
    // Whether a button in the row of this place can be tapped.
    bool CanTapAt(const std::string& board, int place, const char* button) const {
        const auto row = List(board)->RowAt(place);
        return row && player->WhatIsInTheWay(row->Child(button)).empty();
    }
    void TapAt(const std::string& board, int place, const char* button) {
        Until([&] { return CanTapAt(board, place, button); });
        player->Tap(List(board)->RowAt(place)->Child(button));
    }
    void Choose(const std::string& board) {
        Tap("rankTypeBtn");
        Tap(board + "Btn");
    }
    static std::string TextOf(const std::string& path) { return Window().Child(path)->Text(); }
    void Refuse(bool isOn) {
        home.Server().Change([&](LobbyServer::Rules& rules) { rules.GameCode = isOn ? 500 : 200; });
    }
};

TEST_F(RankingListTest, AFullBoardIsQuiet) {
    AddRunners(2'000);
    Open();
    for (const char* const board : kBoards) {
        if (board != kBoards.front()) Choose(board);
        WaitForRows(board, 100);
    }
    for (int i = 0; i < 10; ++i) Frame();

    std::vector<std::string> asked;
    const Varnis::Subscription requests = GameGlobal::Client()->GameSession().OnRequestStart.Subscribe(
        [&](const std::string&, const auto& request, const auto&) {
            asked.emplace_back(request->GetType().Name());
        });
    for (const char* const board : kBoards) {
        Choose(board);
        const auto list = List(board);
        // Fewer at a time than there are in view.
        for (int i = 0; i < 2 * list->Count(); i += 3) {
            const int index = i < list->Count() ? i : 2 * list->Count() - 1 - i;
            list->ScrollToRow(index);
            Frame();
            ASSERT_EQ(list->RowAt(index)->Child("playerNameTxt")->Text(), "Runner " + std::to_string(index));
        }
        list->ScrollToRow(0);
        for (const int place : {0, 2}) TapAt(board, place, "itemBtn");
        EXPECT_EQ(TextOf("figureNameTxt"), "Runner 2");
    }
    EXPECT_EQ(asked, std::vector<std::string>());
}

TEST_F(RankingListTest, NoStrangersStandAmongFriends) {
    AddRunners(3);
    home.Server().WithPlayers([](Players& players) {
        Gate::Server::Friends::Befriend(*players.All().front(), *players.All().back());
    });
    Open();
    WaitForRows("segment", 3);
    Refuse(true);
    Tap("friendBtn");
    Until([&] { return CanTap("againBtn"); });
    EXPECT_EQ(List("segment")->Count(), 0);
    Tap("allBtn");
    EXPECT_EQ(List("segment")->Count(), 3);
    Refuse(false);
    Tap("friendBtn");
    WaitForRows("segment", 1);
    EXPECT_EQ(List("segment")->RowAt(0)->Child("playerNameTxt")->Text(), "Runner 2");
    EXPECT_EQ(TextOf("figureNameTxt"), "Runner 2");

    // An answer that comes after another tap fills its own board only.
    Choose("like");
    Choose("level");
    WaitForRows("level", 1);
    EXPECT_EQ(TextOf("playerSelfItem/infoTxt"), "1");
    Choose("like");
    WaitForRows("like", 1);
}

TEST_F(RankingListTest, WhoIsAloneSeesHerself) {
    Open();
    Until([&] { return TextOf("whyTxt").starts_with("Nobody here yet."); });
    EXPECT_EQ(TextOf("figureNameTxt"), "Ann");
    EXPECT_EQ(TextOf("playerSelfItem/playerNameTxt"), "Ann");
    EXPECT_EQ(TextOf("playerSelfItem/infoTxt"), "Pebble");
    EXPECT_TRUE(Window().Child("playerSelfItem/unlisted")->IsVisible());
}

// Rows are used again for other players. A tap in a row counts for the player whom it shows now.
TEST_F(RankingListTest, LikesAndWishesGoToWhomOneSees) {
    AddRunners(100);
    Open();
    WaitForRows("segment", 100);
    List("segment")->ScrollToRow(50, false, true);
    TapAt("segment", 50, "likeBtn");
    TapAt("segment", 51, "friendBtn");
    Until([&] { return ShowsTip("Your request is on its way."); });
    home.Server().WithPlayers([](Players& players) {
        const Gate::Server::Player& ann = *players.All().front();
        const auto& liked = *ann.Look<QuenRankInfo>().LikedRoleList;
        ASSERT_EQ(liked.Count(), 1);
        EXPECT_EQ(players.Find(liked[0])->Role->name, "Runner 50");
        for (const Gate::Server::Player* const one : players.All())
            EXPECT_EQ(Gate::Server::Friends::ApplicationsTo(*one).size(), one->Role->name == "Runner 51")
                << one->Role->name.Str();
    });
    EXPECT_FALSE(CanTapAt("segment", 50, "likeBtn"));
    EXPECT_FALSE(CanTapAt("segment", 51, "friendBtn"));
    EXPECT_TRUE(CanTapAt("segment", 51, "likeBtn"));

    // What the server refuses can be done later.
    Refuse(true);
    TapAt("segment", 51, "likeBtn");
    Until([&] { return CanTapAt("segment", 51, "likeBtn"); });
}

TEST_F(RankingListTest, ALikeCountsAtOnce) {
    AddRunners(2);
    Open();
    WaitForRows("segment", 2);
    Choose("like");
    WaitForRows("like", 2);
    TapAt("like", 1, "likeBtn");
    Until([&] { return List("like")->RowAt(1)->Child("infoTxt")->Text() == "Likes 9999"; });
}

TEST_F(RankingListTest, WhoHasFiftyFriendsAsksNobody) {
    home.Server().WithPlayers(
        [](Players& players) { Furnish(*players.All().front(), Gate::Server::Household::Full); });
    Open();
    WaitForRows("segment", 100);
    // Ann is the first herself, and her friends follow.
    EXPECT_FALSE(CanTapAt("segment", 0, "likeBtn"));
    EXPECT_FALSE(CanTapAt("segment", 0, "friendBtn"));
    EXPECT_FALSE(CanTapAt("segment", 1, "friendBtn"));
    EXPECT_TRUE(CanTapAt("segment", 1, "likeBtn"));
    List("segment")->ScrollToRow(60, false, true);
    TapAt("segment", 60, "friendBtn");
    Until([&] { return ShowsTip("Your friend list is full. How popular!"); });
    EXPECT_TRUE(CanTapAt("segment", 60, "friendBtn"));
}

}  // namespace
}  // namespace Quen
