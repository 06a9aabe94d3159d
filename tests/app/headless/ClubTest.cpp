#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/ClubModule.h"
#include "client/modules/GameTeamModule.h"
#include "framework/uikit/lists/List.h"
#include "gate/server/Goods.h"
#include "gate/server/Players.h"
#include "tests/app/headless/Finger.h"
#include "tests/app/headless/Together.h"

namespace Quen {
namespace {

using Kavra::Client::Modules::ClubModule;
using Kavra::Data::Info::GameTeamData;

constexpr std::int32_t kCoins = 2, kStars = 9;

ClubModule& Club() {
    return *GameGlobal::Client()->ClubModule;
}
Varnis::Ref<GameTeamData> Team() {
    return GameGlobal::Client()->GameTeamModule->GameTeam();
}
bool IsInRoom() {
    return UIManager::Instance().IsOnTop(UITag::OrganizeRoom) && Team() &&
           Team()->GameTeamMembers->Count() == 2;
}

// One of two players: one founds a club, the other joins it, and they race for it.
class Member {
public:
    explicit Member(ClientProcess& process) : process_(AtHome(process)), finger_(process) {
        GameGlobal::CharacterModule()->RoleInfo->exp = 10'000'000;  // which opens all modes
    }

    void Play() {
        if (leads_)
            Found();
        else
            Meet();
        leads_ ? LetIn() : Apply();
        SeeEachOther();
        Meet();
        leads_ ? ChangeNoticeAndBadge() : ReadNoticeAndBadge();
        Meet();
        Race();
        SeeStars();
        TakeRewards();
        Meet();
        leads_ ? PutOut() : LeaveUnwillingly();
        Meet();
        CheckAll();
    }
    // Checks the club after the server has started anew.
    void SeeClubAgain() {
        finger_.Tap("btn_club");
        ReadNoticeAndBadge();
        EXPECT_EQ(TextOf("t0/lb_name"), "Toads");
        EXPECT_GT(Club().ClubData->WeekGamePoints, 0U);
        EXPECT_EQ(TextOf("t0/lb_Integral"), std::to_string(Club().ClubData->WeekScore));
        EXPECT_EQ(Club().MemberRecords().size(), 1U);
        CheckAll();
    }

private:
    static void CheckAll() {
        if (testing::Test::HasFailure()) throw Varnis::Exception("Their club is not what it should be");
    }
    static ClientProcess& AtHome(ClientProcess& process) {
        process.Until([&] { return process.Client.IsAtHome(); });
        return process;
    }
    static const Kui::Component& Window() { return *UIManager::Instance().GetUI(UITag::Club)->View(); }
    static bool IsThere(const std::string& page) {
        return UIManager::Instance().IsOnTop(UITag::Club) &&
               Window().Controller("page_controller")->SelectedPage() == page;
    }
    static std::string TextOf(const std::string& path) { return Window().Child(path)->Text(); }
    static int CountOf(const std::string& list) { return Window().Child<Kui::List>(list)->Count(); }

    // Waits until both clients have come so far.
    void Meet() {
        ++process_.Facts.AtHome;
        meetings_ += 2;
        process_.Until([&] { return process_.Facts.AtHome >= meetings_; });
    }

    void Found() {
        const auto coins = [] { return GameGlobal::BagModule()->GetItemAmountByTemplateID(kCoins); };
        process_.Until([&] { return coins() >= 1000; });
        const std::int64_t before = coins();
        finger_.Tap("btn_club");
        finger_.Tap("btn_create");
        finger_.Tap("btn_change_logo");
        finger_.Tap("logoIconList/2");
        finger_.Tap("logobgList/3");
        finger_.Tap("btn_comfirm");
        finger_.Tap("auto_rank_drop");
        finger_.Tap("auto_rank_drop_panel/combo_panel/list/3");
        finger_.Tap("location_box");
        finger_.Tap("location_box_panel/combo_panel/list/2");
        finger_.Write("input_club_name/content", "Toads");
        finger_.Tap("ClubCreate/btn_create");
        process_.Until([] { return IsThere("overview") && TextOf("t0/lb_name") == "Toads"; });
        EXPECT_EQ(before - coins(), 1000);
        EXPECT_EQ(Club().ClubData->Logo, 203);
        EXPECT_EQ(Club().ClubData->LogoBg, 104);
        EXPECT_EQ(Club().ClubData->AutoJoinLevel, 4);
        home_ = Club().ClubData->Location.Str();
        EXPECT_NE(home_, "安徽") << "where those live who say nothing";
        Meet();
    }
    void LetIn() {
        finger_.Tap("leftTab/sortList/2");
        finger_.Tap("t2/btn_apply");
        finger_.Tap("ClubApplyList/list/0/btn_agree");
        process_.Until([] { return CountOf("t2/list") == 2; });
        EXPECT_EQ(CountOf("ClubApplyList/list"), 0);
        finger_.Tap("ClubApplyList/bg/closeDialogBtn");
    }
    void Apply() {
        finger_.Tap("btn_club");
        process_.Until([] { return IsThere("list") && CountOf("ClubJoin/list") == 1; });
        finger_.Write("input_club_id/content", "Toad");
        finger_.Tap("btn_search");
        finger_.Tap("ClubJoin/btn_apply");
        process_.Until([] { return IsThere("overview"); });
        finger_.Tap("leftTab/sortList/2");
    }
    void SeeEachOther() {
        process_.Until([] { return CountOf("t2/list") == 2; });
        std::set<std::string> names;
        for (const std::string row : {"t2/list/0", "t2/list/1"}) {
            names.insert(TextOf(row + "/title"));
            EXPECT_NE(TextOf(row + "/weekly_point"), "");
            EXPECT_EQ(Window().Child<Kui::Component>(row)->Controller("state")->SelectedPage(), "there");
        }
        EXPECT_EQ(names, (std::set<std::string>{"ann", "bob"}));
        finger_.Tap("leftTab/sortList/0");
    }

    void ChangeNoticeAndBadge() {
        finger_.Tap("btn_notic_editor");
        finger_.Write("newSignTxt/content", "Run at eight!");
        finger_.Tap("ClubModifyNotice/bg/rightButton");
        finger_.Tap("btn_edit");
        finger_.Tap("btn_change_logo");
        finger_.Tap("logoIconList/4");
        finger_.Tap("btn_comfirm");
        finger_.Tap("ClubCreate/btn_create");
        ReadNoticeAndBadge();
        EXPECT_EQ(Club().ClubData->AutoJoinLevel, 4) << "the rest stays";
        EXPECT_EQ(Club().ClubData->Location, home_);
    }
    void ReadNoticeAndBadge() {
        process_.Until([] {
            return IsThere("overview") && TextOf("t0/club_notice") == "Run at eight!" &&
                   Window().Child("t0/logo/icon")->Icon() == "ui://CommonPackage/emblem-paw";
        });
    }

    void Race() {
        if (leads_) {
            finger_.Tap("clubMatchBtn");
            process_.Until([] { return !TextOf("ClubMatch/GameCountTxt").empty(); });
            finger_.Tap("startmatchBtn");
            process_.Until([] { return Team() != nullptr; });
            Board::Write(process_.Facts.Room, Team()->Teamid.View());
            process_.Facts.HasRoom = true;
            process_.Until([] { return IsInRoom() && Team()->IsAllReady(); });
            finger_.Tap("startMatchBtn");
        } else {
            process_.Until([&] { return process_.Facts.HasRoom.load(); });
            finger_.Tap("closeButton");
            finger_.Tap("btn_battle");
            finger_.Tap("SearchRoomBtn");
            process_.Pass();
            finger_.Write("roomid", process_.Facts.Room.data());
            finger_.Tap("SearchBtn");
            process_.Until(IsInRoom);
            finger_.Tap("prepareBtn");
        }
        process_.Until([&] { return process_.Client.IsOver(); });
        process_.Until([&] {
            for (const char* const button :
                 {"fullscreen_bgBackBtn", "accounts/closeBtn", "MainContent/backBtn"})
                if (!IsInRoom()) finger_.TryTap(button);
            return IsInRoom();
        });
        Meet();
        finger_.Tap("backBtn");
        process_.Until([] { return IsThere("contest"); });
    }

    // Checks the stars that both have earned, wherever they show.
    void SeeStars() {
        process_.Until([] {
            const auto records = Club().MemberRecords();
            return std::ranges::all_of(records, [](const auto& one) { return one->WeekGamePoint > 0; });
        });
        Meet();
        const auto own = Club().GetClubMemberInfo(GameGlobal::CharacterModule()->GetRoleId());
        const std::string total = std::to_string(Club().ClubData->WeekGamePoints);
        process_.Until([&] { return TextOf("ClubMatch/weekPoints") == std::to_string(own->WeekGamePoint); });
        finger_.Tap("rankBtn");
        process_.Until([&] {
            return CountOf("ClubMatch/ClubBattleInfo/list") == 1 &&
                   TextOf("ClubMatch/ClubBattleInfo/ClubBattleSelfItem/weekPoint") == total;
        });
        finger_.Tap("ClubBattleInfo/closeButton");
        finger_.Tap("membersPointsBtn");
        process_.Until([&] {
            return CountOf("ClubMatch/ClubMemberPoint/Memberlist") == 2 &&
                   TextOf("ClubMatch/ClubMemberPoint/PlayerSelfItem/weekpoints") ==
                       std::to_string(own->WeekGamePoint);
        });
        finger_.Tap("ClubMemberPoint/closeButton");
        finger_.Tap("ClubMatch/closeButton");
        process_.Until([&] { return TextOf("t0/lb_self_integral") == std::to_string(own->WeekScore); });
        Meet();
    }

    void TakeRewards() {
        finger_.Tap("leftTab/sortList/1");
        const std::string before = TextOf("t1/weekActityTxt");
        finger_.Tap("questList/0/claimBtn");
        process_.Until([&] { return TextOf("t1/weekActityTxt") != before; });
        finger_.Tap("item0");
        process_.Until([] {
            return Window().Child<Kui::Component>("t1/item0")->Controller("ctrl")->SelectedPage() == "taken";
        });
    }

    void PutOut() {
        finger_.Tap("leftTab/sortList/2");
        process_.Until([] { return CountOf("t2/list") == 2; });
        Varnis::Text bob;
        for (const auto& record : Club().MemberRecords())
            if (record->uuid != GameGlobal::CharacterModule()->GetRoleId()) bob = record->uuid;
        static_cast<void>(Club().RequestServerKickOutClub(bob));
        process_.Until([] { return CountOf("t2/list") == 1; });
        finger_.Tap("leftTab/sortList/0");
        finger_.Tap("clubMatchBtn");
        finger_.Tap("membersPointsBtn");
        process_.Until([] { return CountOf("ClubMatch/ClubMemberPoint/Memberlist") == 1; });
    }
    void LeaveUnwillingly() {
        process_.Until([] { return IsThere("list"); });
        EXPECT_FALSE(Window().Child("t1")->IsVisible());
    }

    ClientProcess& process_;
    Finger finger_;
    const bool leads_ = process_.Name == "ann";
    int meetings_ = 0;
    std::string home_;  // of the club
};

// Pays for the club on the server, and adds what other members have done this week.
class Sponsor {
public:
    void Help(Gate::Server::LobbyServer& server) {
        if (isDone_) return;
        server.WithPlayers([this](Gate::Server::Players& players) {
            for (Gate::Server::Player* const player : players.All()) {
                if (!hasPaid_ && player->Role->name == "ann" && player->IsInGame()) {
                    hasPaid_ = true;
                    Gate::Server::Bags::Give(*player, Gate::Server::Goods(kCoins, 1000),
                                             Gate::Server::Bags::ItemSourceEnum::GetAndNoShow);
                }
                if (player->Role->name == "bob" && !player->Role->club_uuid.IsNullOrEmpty() &&
                    !std::exchange(isDone_, true))
                    Gate::Server::Bags::Give(*player, Gate::Server::Goods(kStars, 100),
                                             Gate::Server::Bags::ItemSourceEnum::TASK_REWARD);
            }
        });
    }

private:
    bool hasPaid_ = false;
    bool isDone_ = false;
};

TEST(ClubOfFriends, IsFoundedFilledAndRacedFor) {
    Together together;
    together.KeepsPlayers = true;
    together.RacesShortly = true;
    Sponsor sponsor;
    ASSERT_NO_FATAL_FAILURE(together.Play(
        {"ann", "bob"}, [](ClientProcess& process) { Member(process).Play(); },
        [&](Gate::Server::LobbyServer& server) { sponsor.Help(server); }));
    ASSERT_NO_FATAL_FAILURE(
        together.Play({"ann"}, [](ClientProcess& process) { Member(process).SeeClubAgain(); }));
}

}  // namespace
}  // namespace Quen
