#include <algorithm>
#include <array>

#include "app/ui/RoleInfoArg.h"
#include "framework/uikit/lists/List.h"
#include "gate/server/Flags.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tests/app/game/Evening.h"
#include "tests/framework/core/types/TimeZone.h"

namespace Quen {
namespace {

using Gate::Server::LobbyServer;
using Gate::Server::Player;
using Gate::Server::Players;
using Kavra::Data::GameDataManager;

constexpr std::int32_t kCoins = 2, kDiamonds = 3, kHead = 3003, kFrame = 4002, kTitle = 5002, kCard = 6002,
                       kTee = 104001, kStripes = 104002, kShove = 13;

class RoleInfoTest : public Evening {
protected:
    RoleInfoTest() {
        for (const char* const name : {"Ann", "Bea"}) home.GiveRole(name);
    }

    template <class Use>
    void With(const std::string& name, const Use& use) {
        home.Server().WithPlayers([&](Players& players) {
            for (Player* const one : players.All())
                if (one->Role->name == name) use(*one);
        });
    }
    void Give(const std::string& name, std::initializer_list<std::int32_t> items) {
        With(name, [&](Player& player) {
            for (const std::int32_t item : items)
                Gate::Server::Bags::Give(player, Gate::Server::Goods(item, 1000),
                                         Gate::Server::Bags::ItemSourceEnum::GM);
        });
    }

    static const Kui::Component& Window() { return *UIManager::Instance().GetUI(UITag::RoleInfo)->View(); }
    static std::string TextOf(const std::string& path) { return Window().Child(path)->Text(); }
    // The name on the card. A hidden card still has the name from before, which does not count.
    static std::string Name() {
        return Window().Child("RoleBaseInfoPage")->IsVisible() ? TextOf("RoleBaseInfoPage/nameTxt") : "";
    }
    // Whether the button to the own profile has a red point.
    static bool HasDot() {
        const auto door =
            UIManager::Instance().GetUI(UITag::HUD)->View()->Child<Kui::Component>("character_info");
        const auto dot = door->TryChild("red_dot");
        return dot && dot->IsVisible();
    }
    void OpenOwn() {
        TapTo("character_info", UITag::RoleInfo);
        Until([] { return !Name().empty(); });
    }
    void Open(const std::string& name) {
        const auto args = Varnis::MakeRef<RoleInfoArg>();
        With(name, [&](const Player& player) { args->uuid = player.Id().Str(); });
        UIManager::Instance().OpenUI(UITag::RoleInfo, args);
    }
    void Edit(const char* row) {
        Tap("btn_edit");
        Tap(std::string("tabList/") + row);
    }
    // Taps a button, and confirms the question that opens above the window.
    void Agree(const std::string& button) {
        Tap(button);
        Until([] { return IsOnTop(UITag::CommonConfirm); });
        Tap("CommonConfirmWnd/bg/rightButton");
    }
    void Pick(std::int32_t id) {
        const auto& tables = GameDataManager::Instance();
        const auto list = Window().Child<Kui::List>("picker/list");
        for (int row = 0; row < list->Count(); ++row) {
            list->ScrollToRow(row);
            Frame();
            if (list->RowAt(row)->Child("title")->Text() != Lang(tables.GetItemDetail(id)->Name)) continue;
            player->Tap(list->RowAt(row));
            return Frame();
        }
        FAIL() << "There is no " << id;
    }
};

// Changes all that players can change about themselves, by taps. Others see it.
TEST_F(RoleInfoTest, TheOwnCard) {
    Give("Ann", {kCoins, kDiamonds, kHead, kFrame, kTitle, kCard, kTee, kStripes});
    With("Ann", [](Player& player) { player.Role->exp = 10'000'000; });
    LogIn("Ann");
    Until([] { return HasDot(); });
    OpenOwn();

    Edit("name");
    player->Find("changeNameComp/input/content")->SetText("Anna");
    Agree("changeNameComp/bg/rightButton");
    Until([] { return Name() == "Anna"; });
    Edit("sign");
    player->Find("changeNameComp/input/content")->SetText("[b]Catch me![/b]");
    Agree("changeNameComp/bg/rightButton");
    Until([] { return TextOf("RoleBaseInfoPage/signTxt") == "[b]Catch me![/b]"; });
    Edit("tags");
    for (const char* const tag : {"tagList/0", "tagList/1", "tagList/2", "tagList/3"}) Tap(tag);
    Agree("ChangeTagComp/bg/rightButton");
    Until([] { return Window().Child<Kui::List>("RoleBaseInfoPage/tagList")->Count() == 3; });
    Edit("tags");
    const auto tags = Window().Child<Kui::List>("ChangeTagComp/tagList");
    EXPECT_TRUE(std::ranges::equal(tags->AllSelected(), std::array{0, 1, 2}));
    Tap("ChangeTagComp/bg/leftButton");

    Tap("changeHeadBtn");
    const std::pair<const char*, std::int32_t> wishes[] = {
        {"headBtn", kHead}, {"frameBtn", kFrame}, {"cardBtn", kCard}, {"titleBtn", kTitle}};
    for (const auto& [tab, item] : wishes) {
        Tap(tab);
        Pick(item);
    }
    Tap("btn_use");
    Until([] {
        return Window().Controller("state")->Selected() == 1 && !Window().Child("picker")->IsVisible();
    });

    Tap("leftTab/sortList/1");
    for (const int row : {0, 1}) {
        Tap("avater_list/" + std::to_string(row));
        Tap("owner_list/0");
        Tap("ChangeShowAvatarComp/bg/middleButton");
        Until([row] {
            const auto hanger = Window().Child<Kui::List>("RoleShowAvatarPage/avater_list")->RowAt(row);
            return hanger->Controller("has")->Selected() == 1;
        });
    }
    Agree("avater_list/0");
    Tap("leftTab/sortList/2");
    Tap("skill4/item0");
    Agree("unLockBtn");
    Agree("takeOnBtn");

    Until([&] {
        bool isSo = false;
        With("Anna", [&](const Player& ann) {
            const auto& role = *ann.Role;
            isSo = role.role_sign == "[b]Catch me![/b]" && role.tags->Count() == 3 && role.iconId == kHead &&
                   role.iconFrameId == kFrame && role.show_bg == kCard && role.show_title == kTitle &&
                   role.show_avatars->Count() == 1 &&
                   Gate::Server::Flags::Get(ann, GameDataManager::GetSkillFlagKey(kShove)) == 1;
        });
        return isSo;
    });
    // What the player has seen is no longer new, and the hub has no red point for it.
    Tap("BackTitleBtn");
    Until([] { return !HasDot(); });

    GameGlobal::Instance().LogOut();
    Until([] { return IsOnTop(UITag::Login); });
    LogIn("Bea");
    Open("Anna");
    Until([] { return Name() == "Anna"; });
    EXPECT_EQ(TextOf("RoleBaseInfoPage/signTxt"), "[b]Catch me![/b]");
    EXPECT_EQ(Window().Child<Kui::List>("leftTab/sortList")->Count(), 4) << "skills are hers alone";
}

TEST_F(RoleInfoTest, ThePickerBeginsWithWhatTheCardShows) {
    LogIn("Ann");
    OpenOwn();
    Tap("changeHeadBtn");
    EXPECT_FALSE(player->Find("picker/list/0/header/bg_frame")->IsOnScreen())
        << "frames have a tab of their own";
    Tap("cardBtn");
    EXPECT_EQ(Window().Child<Kui::List>("picker/list")->Selected(), 0)
        << "the card that everybody has at first";
    Tap("btn_use");
    EXPECT_TRUE(ShowsTip("You wear that already."));
}

// The server says four in the morning, which is the evening before in the west.
TEST_F(RoleInfoTest, DaysAreThoseOfTheClockHere) {
    const Varnis::TimeZone zone("UTC+5");
    LogIn("Ann");
    OpenOwn();
    EXPECT_NE(TextOf("RoleBaseInfoPage/des").find("13 May 2025"), std::string::npos)
        << TextOf("RoleBaseInfoPage/des");
}

// The name that was checked is the one that is asked for, and each refusal of the server has its own reason.
TEST_F(RoleInfoTest, ANameIsCheckedAndPaid) {
    const auto tryName = [this](const std::string& name) {
        player->Find("changeNameComp/input/content")->SetText(name);
        Tap("changeNameComp/bg/rightButton");
    };
    LogIn("Ann");
    OpenOwn();
    Edit("name");
    tryName("  ");
    Until([] { return ShowsTip("Write something first."); });
    tryName("Idiot");
    Until([] { return ShowsTip("That word is not kind. Try another."); });
    EXPECT_FALSE(IsOnTop(UITag::CommonConfirm));
    tryName("Bea");
    Until([] { return IsOnTop(UITag::CommonConfirm); });
    player->Find("changeNameComp/input/content")->SetText("Carl");
    Tap("CommonConfirmWnd/bg/rightButton");
    Until([] { return ShowsTip("Somebody has that name. Try another."); });
    tryName("Carl");
    Until([] { return IsOnTop(UITag::CommonConfirm); });
    Tap("CommonConfirmWnd/bg/rightButton");
    Until([] { return ShowsTip("You do not have enough of that."); });
}

// A window that opens one profile after the other shows each player's own data, or none.
TEST_F(RoleInfoTest, NobodyWearsAnotherOnesData) {
    LogIn("Ann");
    home.Server().Change([](LobbyServer::Rules& rules) { rules.GameCode = 500; });
    Open("Bea");
    Until([&] { return CanTap("againBtn"); });
    EXPECT_FALSE(Window().Child("RoleBaseInfoPage")->IsVisible());
    home.Server().Change([](LobbyServer::Rules& rules) { rules = {}; });
    Tap("againBtn");
    Until([] { return Name() == "Bea"; });

    // A window that others close forgets whom it has shown.
    UIManager::Instance().CloseAll(true);
    UIManager::Instance().OpenUI(UITag::RoleInfo);
    EXPECT_FALSE(Window().Child("RoleBaseInfoPage")->IsVisible());
    Until([] { return Name() == "Ann"; });

    // The first answer comes when the second one has opened.
    UIManager::Instance().CloseAll(true);
    Open("Bea");
    UIManager::Instance().CloseAll(true);
    UIManager::Instance().OpenUI(UITag::RoleInfo);
    Until([] { return Window().Child("RoleBaseInfoPage")->IsVisible(); });
    for (int i = 0; i < 10; ++i) Frame();
    EXPECT_EQ(Name(), "Ann");
}

TEST_F(RoleInfoTest, ARaceTellsItsPlaceOrThatOneHasSurvived) {
    struct End {
        std::int32_t Map, Rank;
        bool IsWin;
        const char* Text;
    };
    constexpr std::int32_t market = 3001, lastMarket = 3002, lane = 1011;
    const std::vector<End> ends = {{market, 16, true, "Survived"},
                                   {market, 17, false, "Place 17"},
                                   {lastMarket, 1, true, "Place 1"},
                                   {lane, 16, true, "Place 16"}};
    With("Ann", [&](Player& ann) {
        for (const End& end : ends) {
            const auto race = Varnis::MakeRef<Kavra::Data::Proto::SeasonRaceItem>();
            race->mapId = end.Map;
            race->rank = end.Rank;
            race->isWin = end.IsWin;
            ann.Get<Kavra::Data::Proto::QuenRaceInfo>().RaceList->Add(race);
        }
    });
    LogIn("Ann");
    OpenOwn();
    Tap("leftTab/sortList/3");
    for (std::size_t i = 0; i < ends.size(); ++i)
        EXPECT_EQ(TextOf("RoleRaceInfoPage/race_list/" + std::to_string(i) + "/rankTxt"), ends[i].Text);
}

TEST_F(RoleInfoTest, WhoHidesHisRacesHidesThem) {
    With("Bea", [](Player& bea) {
        bea.Get<Kavra::Data::Proto::QuenRaceInfo>().RaceList->Add(
            Varnis::MakeRef<Kavra::Data::Proto::SeasonRaceItem>());
    });
    const auto racesOfBea = [this] {
        Open("Bea");
        Until([] { return Name() == "Bea"; });
        Tap("leftTab/sortList/2");
        const int count = Window().Child<Kui::List>("RoleRaceInfoPage/race_list")->Count();
        Tap("BackTitleBtn");
        return count;
    };
    LogIn("Ann");
    EXPECT_EQ(racesOfBea(), 1);
    With("Bea", [](Player& bea) { bea.Role->is_hide_data = true; });
    EXPECT_EQ(racesOfBea(), 0);

    // The choice is sent once the window closes, and not at all when it is as before.
    OpenOwn();
    Tap("leftTab/sortList/4");
    Tap("btn_check");
    Tap("BackTitleBtn");
    Until([] { return GameGlobal::CharacterModule()->RoleInfo->is_hide_data; });
    OpenOwn();
    Tap("BackTitleBtn");
    for (int i = 0; i < 10; ++i) Frame();
    EXPECT_TRUE(GameGlobal::CharacterModule()->RoleInfo->is_hide_data);
}

// A server may say anything about other players.
TEST_F(RoleInfoTest, NothingThatOthersSendBreaksAPage) {
    With("Bea", [](Player& bea) {
        bea.Role->role_sign = std::string(10'000, 'a') + "\n[img]x[/img]";
        bea.Role->club_uuid = "nowhere";
        bea.Role->show_title = bea.Role->show_bg = 999;
        for (std::uint32_t i = 0; i < 100; ++i) {
            bea.Role->tags->Add(i + 11);
            bea.Role->show_avatars->Add(i + kTee);
        }
    });
    LogIn("Ann");
    Open("Bea");
    Until([] { return Name() == "Bea"; });
    EXPECT_LT(TextOf("RoleBaseInfoPage/signTxt").size(), 100U);
    EXPECT_EQ(Window().Child<Kui::List>("RoleBaseInfoPage/tagList")->Count(), 2);
    Tap("leftTab/sortList/1");
    EXPECT_EQ(Window().Child<Kui::List>("RoleShowAvatarPage/avater_list")->Count(), 15);
}

}  // namespace
}  // namespace Quen
