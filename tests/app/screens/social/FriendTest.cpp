#include "app/screens/social/PlayerCard.h"
#include "client/modules/FriendModule.h"
#include "framework/uikit/lists/List.h"
#include "gate/households/Household.h"
#include "gate/server/Flags.h"
#include "gate/server/Friends.h"
#include "gate/server/Lobby.h"
#include "gate/server/News.h"
#include "tables/sheets/KnownNumbers.h"
#include "tests/app/game/Evening.h"
#include "tests/app/screens/SilentServer.h"

namespace Quen {
namespace {

using Gate::Server::Player;
using Gate::Server::Players;
using Kavra::Data::Info::PlayerState;

class FriendTest : public Evening {
protected:
    static constexpr const char* kFriends = "Friends/friendList";
    static constexpr const char* kFound = "FriendRecommend/recommondList";
    static constexpr const char* kPlayed = "LastMatch/playerList";
    static constexpr const char* kWaiting = "ApplyListCom/playerList";

    // Makes the roles. Ann is the first of them.
    void LiveBeside(std::initializer_list<const char*> others) {
        home.GiveRole("Ann");
        for (const char* const name : others) home.GiveRole(name);
    }
    void LiveBesideFriends(std::initializer_list<const char*> friends) {
        LiveBeside(friends);
        for (const char* const name : friends)
            WithAnnAnd(name, [](Player& ann, Player& other) { Gate::Server::Friends::Befriend(ann, other); });
    }
    void Open() {
        LogIn("Ann");
        TapTo("btn_social", UITag::Friend);
    }
    void WithAnnAnd(const std::string& name, const std::function<void(Player& ann, Player& other)>& action) {
        home.Server().WithPlayers([&](Players& players) {
            const auto all = players.All();
            action(*all.front(),
                   **std::ranges::find_if(all, [&](const Player* one) { return one->Role->name == name; }));
        });
    }

    std::int64_t LikesOf(const std::string& name) {
        std::int64_t likes = 0;
        WithAnnAnd(name, [&](Player&, const Player& other) {
            likes = other.Look<Kavra::Data::Info::QuenRankInfo>().Like;
        });
        return likes;
    }

    static void Race(Player& ann, Player& other) {
        ann.Lobby().On<Gate::Server::RaceBegan>()(
            ann, Gate::Server::RaceBegan{.Maps = {}, .Racers = {ann.Id(), other.Id()}});
    }

    static const Kui::Component& Window() { return *UIManager::Instance().GetUI(UITag::Friend)->View(); }
    static std::string Names(const char* list) {
        std::string names;
        const auto rows = Window().Child<Kui::List>(list);
        for (int i = 0; i < rows->Count(); ++i) names += rows->RowAt(i)->Child("playerNameTxt")->Text() + " ";
        return names;
    }
    static int CountOf(const char* list) { return Window().Child<Kui::List>(list)->Count(); }
    static std::string TextOf(const char* path) { return Window().Child(path)->Text(); }
    void Write(const std::string& text) { player->Find("FriendRecommend/searchInputTxt")->SetText(text); }
    static bool HasDot(const char* button) {
        const auto& children = UIManager::Instance().GetTopUIBaseWnd()->View()->Child<Kui::Component>(button);
        const auto dot = children->TryChild("red_dot");
        return dot && dot->IsVisible();
    }
};

TEST_F(FriendTest, AppliesAndIsAnswered) {
    LiveBeside({"Bob", "Cyd", "Dan"});
    const auto apply = [](Player& ann, Player& other) { Gate::Server::Friends::Apply(other, ann); };
    WithAnnAnd("Bob", apply);
    WithAnnAnd("Cyd", apply);
    Open();
    EXPECT_EQ(TextOf("Friends/onlineNumTxt"), "Friends online: 0 of 0");
    Tap("applyLilstBtn");
    Until([&] { return Names(kWaiting) == "Bob Cyd "; });
    EXPECT_EQ(TextOf("ApplyListCom/applyCountTxt"), "Waiting for you: 2 of 30");
    Tap("ApplyListCom/playerList/0/acceptBtn");
    Until([&] { return Names(kWaiting) == "Cyd " && Names(kFriends) == "Bob "; });

    // All applicants are refused, also one who comes while the list is open, and when another one is gone
    // since.
    WithAnnAnd("Dan", apply);
    Until([&] { return CountOf(kWaiting) == 2; });
    WithAnnAnd("Cyd", [](Player& ann, Player& cyd) { Gate::Server::Friends::Befriend(ann, cyd); });
    Tap("ApplyListCom/refuseAllBtn");
    Until([&] { return CountOf(kWaiting) == 0; });
    Tap("closeDialogBtn");

    Until([&] { return CountOf(kFriends) == 2; });
    const std::string first = Window().Child<Kui::List>(kFriends)->RowAt(0)->Child("playerNameTxt")->Text();
    Tap("Friends/friendList/0/delBtn");
    Until([&] {
        return Shows("Remove " + first + " from your friends?", *UIManager::Instance().GetTopUIBaseWnd());
    });
    Tap("rightButton");
    Until([&] { return CountOf(kFriends) == 1; });
}

TEST_F(FriendTest, FindsOthersAndAsksThem) {
    LiveBeside({"Bob", "Bobby", "Cyd"});
    WithAnnAnd("Bob", Race);
    Open();
    Tap("leftTab/sortList/1");
    Until([&] { return CountOf(kFound) == 3; });
    Write("Ann");
    Tap("FriendRecommend/searchBtn");
    Until([&] { return ShowsTip("That is you!"); });
    Write("Bob");
    Tap("FriendRecommend/searchBtn");
    Until([&] { return Names(kFound) == "Bob Bobby "; });
    Tap("FriendRecommend/recommondList/0/addBtn");
    Until([&] { return ShowsTip("Your request is on its way."); });
    EXPECT_FALSE(CanTap("FriendRecommend/recommondList/0/addBtn")) << "once is enough";
    EXPECT_TRUE(CanTap("FriendRecommend/recommondList/1/addBtn"));
    Tap("FriendRecommend/clearBtn");
    Until([&] { return CountOf(kFound) == 3; });
    EXPECT_EQ(TextOf("FriendRecommend/searchInputTxt"), "");

    Tap("leftTab/sortList/2");
    Until([&] { return Names(kPlayed) == "Bob "; });
    EXPECT_FALSE(CanTap("LastMatch/playerList/0/addBtn")) << "he has been asked";
    WithAnnAnd("Bob", [](Player& ann, Player& bob) { Gate::Server::Friends::Befriend(ann, bob); });
    Tap("leftTab/sortList/0");
    Until([&] { return Names(kFriends) == "Bob "; });
}

TEST_F(FriendTest, ASearchGoesOnWhenTheConnectionIsBack) {
    LiveBeside({"Bob", "Cyd"});
    Open();
    Tap("leftTab/sortList/1");
    Until([&] { return CountOf(kFound) == 2; });
    Write("Cyd");
    {
        const SilentServer silent(home, "CL_SearchPlayerdReq");
        Tap("searchBtn");
        Until([&] { return silent.IsAsked(); });
        home.Server().Cut();
    }
    Write("Bo");
    ComeBack();
    Until([&] { return Names(kFound) == "Cyd "; });
    EXPECT_EQ(TextOf("FriendRecommend/searchInputTxt"), "Bo");
}

TEST_F(FriendTest, AfterRefusalsOthersAreStillRecommended) {
    LiveBeside({"Bob", "Cyd"});
    Open();
    home.Server().Change([](auto& rules) { rules.GameCode = 500; });
    Tap("leftTab/sortList/1");
    Write("Cyd");
    Tap("searchBtn");
    UntilAllIsAnswered();
    home.Server().Change([](auto& rules) { rules = {}; });
    Tap("leftTab/sortList/0");
    Tap("leftTab/sortList/1");
    UntilAllIsAnswered();
    EXPECT_EQ(CountOf(kFound), 2);
}

// A race closes the window, which then opens on the same tab.
TEST_F(FriendTest, ThoseOfTheLastRaceAreThoseOfTheLatest) {
    LiveBeside({"Bob", "Cyd"});
    WithAnnAnd("Bob", Race);
    Open();
    Tap("leftTab/sortList/2");
    Until([&] { return Names(kPlayed) == "Bob "; });
    WithAnnAnd("Cyd", Race);
    UIManager::Instance().CloseAll(true);
    TapTo("btn_social", UITag::Friend);
    Until([&] { return Names(kPlayed) == "Cyd "; });
}

TEST_F(FriendTest, HeartsLastForADay) {
    LiveBesideFriends({"Bob"});
    Open();
    Tap("Friends/friendList/0/likeBtn");
    Until([&] { return LikesOf("Bob") == 1; });
    const auto heart = Window().Child<Kui::List>(kFriends)->RowAt(0)->Controller("isLiked");
    EXPECT_EQ(heart->Selected(), 1);
    home.Server().Advance(Varnis::TimeSpan::FromDays(1));
    Until([&] { return heart->Selected() == 0; });
}

TEST_F(FriendTest, HeartsCountAsFastAsTheyAreGiven) {
    LiveBesideFriends({"Bob", "Cyd", "Dan"});
    Open();
    for (int i = 0; i < 3; ++i) Tap("Friends/friendList/" + std::to_string(i) + "/likeBtn");
    Until([&] {
        std::size_t liked = 0;
        WithAnnAnd("Bob", [&](Player& ann, Player&) {
            liked = ann.Look<Kavra::Data::Info::QuenRankInfo>().LikedRoleList->Count();
        });
        return liked == 3;
    });
}

// Who comes online moves up in the list.
TEST_F(FriendTest, AHeartIsForWhomeverOneSaw) {
    LiveBesideFriends({"Bob", "Cyd", "Dan"});
    Open();
    UntilAllIsAnswered();
    EXPECT_EQ(Names(kFriends), "Bob Cyd Dan ");
    const auto touch = [&](const char* row, Window::FingerPhase phase) {
        const auto heart = player->Find(std::string(kFriends) + row + "/likeBtn");
        player->Touch(phase, heart->ToScreen(heart->Size() / 2));
    };
    const auto setCyd = [&](PlayerState state, const char* names) {
        (*GameGlobal::Client()->FriendModule->friendList)[1]->State = state;
        GameGlobal::Fire(Kavra::Client::EventConstants::OnUpdateFriend);
        EXPECT_EQ(Names(kFriends), names);
    };
    for (const char* const row : {"/1", "/2"}) {
        setCyd(PlayerState::Offline, "Bob Cyd Dan ");
        player->Pause();
        touch(row, Window::FingerPhase::Began);
        setCyd(PlayerState::Empty, "Cyd Bob Dan ");
        touch(row, Window::FingerPhase::Ended);
        UntilAllIsAnswered();
    }
    EXPECT_EQ(LikesOf("Bob"), 0);
    EXPECT_EQ(LikesOf("Cyd"), 0);
    EXPECT_EQ(LikesOf("Dan"), 1) << "he has not moved";
}

TEST_F(FriendTest, ADotLeadsToApplications) {
    LiveBeside({"Bob", "Cyd"});
    LogIn("Ann");
    EXPECT_FALSE(HasDot("btn_social"));
    const auto apply = [](Player& ann, Player& other) { Gate::Server::Friends::Apply(other, ann); };
    WithAnnAnd("Bob", apply);
    Until([&] { return HasDot("btn_social"); });
    TapTo("btn_social", UITag::Friend);
    Until([&] { return HasDot("applyLilstBtn"); });
    Tap("applyLilstBtn");
    Until([&] { return !HasDot("applyLilstBtn"); });
    Tap("closeDialogBtn");
    TapTo("backTitleBtn", UITag::HUD);
    Until([&] { return !HasDot("btn_social"); });

    // Who asks while the connection is lost is seen later.
    home.Server().Cut();
    WithAnnAnd("Cyd", apply);
    ComeBack();
    Until([&] { return HasDot("btn_social"); });

    // She has looked, but the server's answer is lost.
    home.Server().Cut();
    WithAnnAnd("Cyd", [](Player& ann, Player&) {
        Gate::Server::Flags::Set(ann, "redFriend", Kavra::Data::Badges::kSeen);
    });
    ComeBack();
    Until([&] { return !HasDot("btn_social"); });

    // The same in an open window.
    TapTo("btn_social", UITag::Friend);
    for (const bool isNew : {true, false}) {
        home.Server().Cut();
        WithAnnAnd("Cyd", [&](Player& ann, Player&) {
            Gate::Server::Flags::Set(ann, "redFriend",
                                     isNew ? Kavra::Data::Badges::kNew : Kavra::Data::Badges::kSeen);
        });
        ComeBack();
        Until([&] { return HasDot("applyLilstBtn") == isNew; });
    }
}

// The card of each friend has what it needs, and shows nobody else's data.
TEST_F(FriendTest, AFullListAsksForNothing) {
    home.GiveRole("Ann");
    home.Server().WithPlayers([](Players& players) {
        Gate::Server::Furnish(*players.All().front(), Gate::Server::Household::Full);
    });
    Open();
    const auto list = Window().Child<Kui::List>(kFriends);
    Until([&] { return list->Count() == 50; });
    UntilAllIsAnswered();

    std::vector<std::string> asked;
    const Varnis::Subscription requests = GameGlobal::Client()->GameSession().OnRequestStart.Subscribe(
        [&](const std::string&, const auto& request, const auto&) {
            asked.emplace_back(request->GetType().Name());
        });
    const auto& friends = GameGlobal::Client()->FriendModule->friendList;
    for (int i = 0; i < list->Count(); i += 3) {
        list->ScrollToRow(i);
        Frame();
        EXPECT_EQ(list->RowAt(i)->Child("playerNameTxt")->Text(), (*friends)[i]->RoleSnap->name.Str());
    }
    EXPECT_EQ(asked, std::vector<std::string>());
}

TEST_F(FriendTest, TellsSinceWhenSomebodyIsAway) {
    using Varnis::DateTime;
    const DateTime now(2024, 5, 15, 12, 0, 0, 0, Varnis::DateTimeKind::Utc);
    const std::pair<double, const char*> kTimes[] = {{-5, "1 h ago"},    {0.2, "1 h ago"}, {24, "24 h ago"},
                                                     {30, "1 d ago"},    {49, "2 d ago"},  {167, "6 d ago"},
                                                     {168, "A week ago"}};
    for (const auto& [hours, text] : kTimes) {
        const DateTime login = now - Varnis::TimeSpan::FromHours(hours);
        EXPECT_EQ(TimeSince(login, now), text) << hours;
        EXPECT_EQ(TimeSince(login.ToLocalTime(), now), text) << "on the clock of this place";
    }
}

}  // namespace
}  // namespace Quen
