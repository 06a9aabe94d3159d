#include "app/core/figures/lobby/SceneManager.h"
#include "app/ui/OwnOutfit.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/BagModule.h"
#include "framework/core/util/Format.h"
#include "gate/client/GateClientManager.h"
#include "gate/server/Goods.h"
#include "platform/engine/view/Renderers.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

using Gate::Server::Player;
using Kavra::Data::Rows::AvatarPart;

class ShortEveningTest : public Evening {
protected:
    static constexpr std::int32_t kCoins = 2;
    static constexpr std::int32_t kBraids = 100002;

    void OnServer(const std::function<void(Player&)>& action) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) {
            action(*players.Find(GameGlobal::CharacterModule()->GetRoleId()));
        });
    }
    void Give(std::int32_t item, std::int64_t count) {
        OnServer([&](Player& player) {
            Gate::Server::Bags::Give(player, {item, count}, Kavra::Data::ItemSourceEnum::GM);
        });
    }
    std::uint32_t HairOnServer() {
        std::uint32_t hair = 0;
        OnServer([&](Player& player) { hair = player.Role->Avatar->avatar->Get(AvatarPart::Hair); });
        return hair;
    }

    bool IsAsked() { return CanTap("onlyConfBtn"); }
    std::string NameInHub() const {
        return UIManager::Instance().GetUI(UITag::HUD)->View()->Child("character_info/title")->Text();
    }
    // After a lost connection, the player is asked once, and is back in the same place.
    void ComeBack() {
        Evening::ComeBack();
        for (int i = 0; i < 10; ++i) Frame();
        EXPECT_FALSE(IsAsked());
    }
    void CutAndComeBack() {
        home.Server().Cut();
        ComeBack();
    }
};

TEST_F(ShortEveningTest, SharedWidgetsLeadToWindowsAndBack) {
    LogIn("Ann");
    TapTo("btn_email", UITag::Email);
    TapTo("btn_close", UITag::HUD);
    TapTo("character_info", UITag::RoleInfo);
    TapTo("BackTitleBtn", UITag::HUD);
    TapTo("btn_chat", UITag::Chat);
    TapTo("btn_close", UITag::HUD);
    TapTo("btn_setting", UITag::Setting);
    // An invitation opens the chat like this.
    UIManager::Instance().OpenUI(UITag::Chat);
    TapTo("btn_close", UITag::Setting);
    TapTo("BackTitleBtn", UITag::HUD);
}

TEST_F(ShortEveningTest, LockedModesSayWhatTheyWaitFor) {
    LogIn("Ann");
    TapTo("btn_battle", UITag::RaceMode);
    for (const auto& [mode, tip] :
         {std::pair("Content/RacingBtn", "One more race, and you may race the clock."),
          {"Content/RankingBtn", "From level 3 on, you can climb the ranks."}}) {
        const auto text = player->Find(mode + std::string("/LockTips"));
        EXPECT_TRUE(text->Shows());
        EXPECT_EQ(text->Text(), tip);
        Tap(mode);
        Until([&] { return ShowsTip(tip); });
        EXPECT_TRUE(IsOnTop(UITag::RaceMode));
    }
}

TEST_F(ShortEveningTest, NewHairIsWornAtOnce) {
    LogIn("Ann");
    Give(kBraids, 1);
    TapTo("btn_open_item", UITag::HUD);
    Until([&] { return HairOnServer() == kBraids; });
    Until([] {
        return GameGlobal::CharacterModule()->GetAvatarInfo()->avatar->Get(AvatarPart::Hair) == kBraids;
    });
    // The figure in the lobby wears it, too.
    Until([] {
        const auto worn = SceneManager::Instance().GetPlayer(0);
        return worn && worn->IsSame(*OwnOutfit::Instance().Get().Worn());
    });
}

TEST_F(ShortEveningTest, WhoeverIsNewMakesHisRole) {
    player->Find("account_input/content")->SetText("ann");
    TapTo("btn_login", UITag::CreateCharacter);
    Tap("btn_gril");
    Tap("avatar_list/2");
    Tap("character_avatar_page/btn_confirm");
    const auto name = player->Find("name_input/content");
    // A forbidden word.
    name->SetText("Idiot");
    Tap("nickname_page/btn_confirm");
    Until([] { return ShowsTip("That word is not kind. Try another."); });
    Tap("btn_random");
    const std::string chosen = name->Text();
    Tap("nickname_page/btn_confirm");
    Until([] { return IsOnTop(UITag::HUD); });
    const auto role = GameGlobal::CharacterModule()->RoleInfo;
    EXPECT_EQ(role->name, chosen);
    EXPECT_EQ(role->location, "安徽");
    EXPECT_EQ(role->Avatar->avatar->Get(AvatarPart::Hair), 100003u);
}

TEST_F(ShortEveningTest, NamesAreShortAndRefusalsSayWhy) {
    home.GiveRole("Ben");
    player->Find("account_input/content")->SetText("ann");
    TapTo("btn_login", UITag::CreateCharacter);
    Tap("btn_gril");
    Tap("character_avatar_page/btn_confirm");
    const auto name = player->Find("name_input/content");
    const auto confirm = [&](const std::string& typed) {
        name->SetText("");
        Kui::Root::Current().SetFocus(name);
        player->Type(typed);
        Tap("nickname_page/btn_confirm");
    };
    // The server is not asked about blanks, so the next tap counts at once.
    confirm("  ");
    confirm("Ben");
    Until([] { return ShowsTip("That name was faster than you. Try another."); });
    confirm("Annabella");
    EXPECT_EQ(name->Text(), "Annabell");
    Until([] { return IsOnTop(UITag::HUD); });
}

TEST_F(ShortEveningTest, WhoeverIsRefusedCanTakeAnotherAccount) {
    home.GiveRole("Ann");
    home.Server().WithPlayers([](Gate::Server::Players& players) {
        const auto& role = (*players.GetOrAdd("Ann").Roles)[0]->Info;
        players.SuspendedUntil[role->uuid] = Varnis::DateTime::Now() + Varnis::TimeSpan::FromDays(1);
    });
    TapLogin("Ann");
    Until([] { return ShowsTip(Kavra::Data::GameDataManager::Lang("服务器验证失败！")); });
    player->Find("account_input/content")->SetText("Ann");
    player->Find("password_input/content")->SetText("another");
    Tap("btn_login");
    Until([] { return ShowsTip("Wrong password. Try again?"); });
    LogIn("Ben");
    EXPECT_FALSE(IsAsked());
}

TEST_F(ShortEveningTest, WhoWaitsForAMatchHasANameOfOneLine) {
    LogIn("Ann");
    home.Server().WithPlayers([](auto& players) { players.All().front()->Role->name = "Ann\nBo"; });
    TapTo("btn_battle", UITag::RaceMode);
    Tap("RestBtn");
    TapTo("SingleBtn", UITag::Match);
    EXPECT_EQ(player->Find("matchMember0/nameTxt")->Text(), "Ann Bo");
}

// When the application ends, the windows of the login still hold figures, and listen to the platform.
TEST_F(ShortEveningTest, ClosesAtTheLogin) {
    EXPECT_TRUE(IsOnTop(UITag::Login));
}

TEST_F(ShortEveningTest, ClosesWhileARoleIsMade) {
    player->Find("account_input/content")->SetText("ann");
    TapTo("btn_login", UITag::CreateCharacter);
}

TEST_F(ShortEveningTest, WithSeveralServersThePlayerChoosesOne) {
    const std::string entry = R"(<server id="{0}" name="{1}" address="127.0.0.1:{2}"/>)";
    folder.Write("serverlist.xml", "<servers><serverList>" + Varnis::Format(entry, 1, "Old Lighthouse", 9) +
                                       Varnis::Format(entry, 2, "Sunny Bay", home.Server().GatePort()) +
                                       "</serverList></servers>");
    Gate::Client::GateClientManager::Instance().ServerList->LoadServerList(
        (folder / "serverlist.xml").string());
    GameGlobal::Instance().LogOut();
    Until([] { return IsOnTop(UITag::ServerList); });
    EXPECT_EQ(player->Find("btn_server")->Text(), "Old Lighthouse");
    Tap("btn_server");
    Tap("server_list/1");
    EXPECT_EQ(player->Find("btn_server")->Text(), "Sunny Bay");
    player->TapAt({200, 500});
    Until([] { return IsOnTop(UITag::Login); });
    LogIn("Ann");
}

// Cuts the connection in the middle of each step: first of the login, then of all others.
TEST_F(ShortEveningTest, WhoeverLosesTheConnectionComesBack) {
    const std::function<bool()> moments[] = {
        [] { return GameGlobal::Client()->GameSession().IsHandshake(); },
        [] { return GameGlobal::CharacterModule()->CharacterList->Count() > 0; },
        [] { return GameGlobal::CharacterModule()->RoleInfo != nullptr; },
        [] { return IsOnTop(UITag::HUD); },
    };
    for (int i = 0; const auto& moment : moments) {
        SCOPED_TRACE(i);
        TapLogin("Ann" + std::to_string(i++));
        Until(moment);
        CutAndComeBack();
        Until([] { return IsOnTop(UITag::HUD); });
        TapTo("btn_setting", UITag::Setting);
        TapTo("btn_exit_login", UITag::Login);
    }

    LogIn("Ann0");
    Give(kBraids, 1);
    Until([] { return IsOnTop(UITag::CommonReward); });
    CutAndComeBack();
    EXPECT_TRUE(IsOnTop(UITag::CommonReward));
    TapTo("btn_open_item", UITag::HUD);
    home.Server().Cut();  // perhaps before the server has heard of it
    ComeBack();
    TapTo("btn_setting", UITag::Setting);
    UIManager::Instance().OpenUI(UITag::Chat);
    CutAndComeBack();
    EXPECT_TRUE(IsOnTop(UITag::Chat) && IsOpen(UITag::Setting) && IsOpen(UITag::HUD));
}

TEST_F(ShortEveningTest, WithoutAServerThePlayerComesToTheLogin) {
    LogIn("Ann");
    home.Server().Change([](auto& rules) { rules.RefusesConnections = true; });
    home.Server().Cut();
    std::vector<std::string> questions;
    for (int i = 0; i < 3; ++i) {
        Until([&] { return IsAsked(); });
        questions.push_back(player->Find("infoTxt")->Text());
        Tap("onlyConfBtn");
    }
    EXPECT_TRUE(questions[0] == questions[1] && questions[1] != questions[2]);
    Until([] { return IsOnTop(UITag::Login); });
    EXPECT_FALSE(IsOpen(UITag::HUD));
    home.Server().Change([](auto& rules) { rules.RefusesConnections = false; });
    LogIn("Ann");
}

TEST_F(ShortEveningTest, NothingOfThePlayerBeforeIsLeft) {
    LogIn("Ann");
    Give(kCoins, 777);
    TapTo("btn_close", UITag::HUD);
    const std::string coins = "coin_bar/list/0/count";
    Until([&] { return player->Find(coins)->Text().find("777") != std::string::npos; });
    FloatingTipsManager::Instance().Fire("Ann was here");
    EXPECT_TRUE(ShowsTip("Ann was here"));
    TapTo("btn_setting", UITag::Setting);
    TapTo("btn_exit_login", UITag::Login);
    LogIn("Ben");
    EXPECT_EQ(NameInHub(), "Ben");
    EXPECT_EQ(player->Find(coins)->Text(), "0");
    EXPECT_FALSE(ShowsTip("Ann was here"));
    // What comes now belongs to the new player.
    Give(kCoins, 5);
    TapTo("btn_close", UITag::HUD);
    Until([&] { return player->Find(coins)->Text() == "5"; });
}

TEST_F(ShortEveningTest, SomebodyIsAtHomeAndPlaysWithClothes) {
    const auto standsThere = [] { return static_cast<bool>(SceneManager::Instance().RoleAnim()); };
    EXPECT_FALSE(standsThere());
    LogIn("Ann");
    Until(standsThere);

    constexpr std::int32_t kHair = 100004;
    Give(kHair, 1);
    Until([] { return GameGlobal::BagModule()->GetItemAmountByTemplateID(kHair) == 1; });
    UIManager::Instance().CloseAll(true);
    UIManager::Instance().OpenUI(UITag::Wardrobe);
    Engine::Handle<CommonRoleAnim> figure;
    const auto newest = [&] {
        figure = static_cast<CommonRoleAnim&>(*application.Scenes().FindComponents<CommonRoleAnim>().back());
        return figure != SceneManager::Instance().RoleAnim();
    };
    Until(newest);
    const auto hair = [&] { return figure->Object().FindComponent<Engine::FigureRenderer>()->Mesh; };
    const auto former = hair();
    Tap("item_raw_list/1");
    Until([&] { return newest() && hair() != former; });
    // Who comes home finds the figure there dressed already.
    Until([] { return SceneManager::Instance().GetPlayer(0)->IsSame(*OwnOutfit::Instance().Get().Worn()); });
    EXPECT_NE(HairOnServer(), kHair);
    player->Drag("btn_rotate", {100, 0});
    const float pixels = 100 * Kui::Root::Current().ContentScale();
    EXPECT_NEAR(figure->Object().Transform().LocalAngles().Y, 360 - pixels * 0.2f, 0.1f);
}

}  // namespace
}  // namespace Quen
