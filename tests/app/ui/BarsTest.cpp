/*
 * Checks the small widgets that many screens share: currency bars, player portraits, club badges,
 * tabs, a number stepper and the chat bar. A widget is put on the stage with Show, then driven by
 * taps, by changes in the client's data or by events, and read back through the texts, icons and
 * scales of its child nodes. Several tests also let time pass to follow an animation. The chat
 * test puts a message source of its own into the shared Upstairs for as long as it runs.
 */
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/core/Upstairs.h"
#include "app/ui/RoleInfoArg.h"
#include "app/ui/widgets/AddReduceProgress.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "app/ui/widgets/ClubLogo.h"
#include "app/ui/widgets/CommonChatBar.h"
#include "app/ui/widgets/CommonLeftTab.h"
#include "app/ui/widgets/CommonLeftTabNew.h"
#include "app/ui/widgets/CommonTopRightBar.h"
#include "client/modules/CharacterModule.h"
#include "tests/app/ui/WidgetTest.h"

namespace Quen {
namespace {

using Varnis::MakeRef;
using Varnis::Ref;

constexpr std::int32_t kCoins = 2, kDiamonds = 3, kTickets = 4;

class BarsTest : public WidgetTest {};

TEST_F(BarsTest, CurrenciesFollowTheirPlayer) {
    LogIn("ann");
    const auto bar = Show<CommonTopRightBar>("CommonTopRightBar");
    bar->SetItemId({kCoins, kDiamonds});
    // Looks the text up at each call, so it shows what the bar says now.
    const auto count = [&](int index) {
        return bar->Child("coin_bar/list/" + std::to_string(index) + "/count")->Text();
    };
    // The amount at the start is taken from the bag, so adding 360 - coins gives 360 whatever the
    // player began with.
    const std::int64_t coins = client->BagModule->GetItemAmountByTemplateID(kCoins);
    const auto diamonds = bar->Child<CommonCoinItem>("coin_bar/list/1");
    // Diamonds offer a button to get more, coins do not.
    EXPECT_TRUE(diamonds->ShowAdd());
    EXPECT_FALSE(bar->Child<CommonCoinItem>("coin_bar/list/0")->ShowAdd());

    Own(kCoins, 360 - coins);
    Own(kTickets, 2);
    EXPECT_EQ(count(0), "360");
    Own(kCoins, 9'999'639);
    // 360 + 9,999,639 = 9,999,999, shown with separators.
    EXPECT_EQ(count(0), "9,999,999");

    // Bars also follow items that were looked up before.
    const auto tickets = Show<CommonTopCoinBar>("top_coin_bar");
    // This item was fetched when the player had two tickets. Three more must still reach the bar,
    // which then says 5.
    tickets->SetItems({client->BagModule->GetItemByTemplateID(kTickets)});
    Own(kTickets, 3);
    EXPECT_EQ(tickets->Child("list/0/count")->Text(), "5");
    EXPECT_EQ(tickets->ItemId(), std::vector{kTickets});

    // The next player has nothing until the server tells.
    Begin();
    EXPECT_EQ(count(0), "0");

    player.Tap("CommonTopRightBar/btn_email");
    EXPECT_TRUE(manager.GetUI(UITag::Email));
    // Closes the window, so that the next check begins without one.
    manager.CloseAll(false);
    player.Tap("CommonTopRightBar/btn_setting");
    EXPECT_TRUE(manager.GetUI(UITag::Setting));
    bar->SetItemId({});
    EXPECT_EQ(bar->Child<Kui::List>("coin_bar/list")->Count(), 0);
}

TEST_F(BarsTest, CurrenciesComeOneAfterAnother) {
    const auto bar = Show<CommonTopCoinBar>("top_coin_bar");
    bar->SetItemId({kCoins, kDiamonds});
    bar->PlayAni(0.2F);
    const auto size = [&](int index) { return bar->Child("list/" + std::to_string(index))->Scale().X; };
    // Both entries begin at the same reduced size.
    const float small = size(0);
    EXPECT_LT(small, 1);
    EXPECT_EQ(size(1), small);
    player.Wait(0.32);
    EXPECT_GT(size(0), small);
    // After 0.32 s the first entry is growing and the second has not begun. At 0.82 s in all, the
    // second has its full size.
    EXPECT_EQ(size(1), small);
    player.Wait(0.5);
    EXPECT_EQ(size(1), 1);
}

TEST_F(BarsTest, AFaceLeadsToItsPlayer) {
    const auto header = Show<CharacterHeader>("character_header");
    const auto& tables = Kavra::Data::GameDataManager::Instance();
    const auto* const heads = tables.GetItemDetailByType(Kavra::Data::ItemDetailTypeEnum::Head);
    const auto* const frames = tables.GetItemDetailByType(Kavra::Data::ItemDetailTypeEnum::AvatarFrame);
    // Takes the first head and the first frame in the tables, so the test depends on no fixed id.
    const auto head = tables.GetItemDetail(*heads->begin());
    header->SetFrame(head->Id, *frames->begin(), "uuid7", true);
    EXPECT_EQ(header->Child("icon")->Icon(), Utilities::GetItemIconUrl(head));
    EXPECT_EQ(header->BgID(), head->Sex);
    header->SetSize({100, 100});
    // The frame is larger than the face it surrounds: 126 for a header of 100.
    EXPECT_EQ(header->Child("bg_frame")->Size(), Kui::Vector2(126, 126));

    // The last argument of SetFrame makes the header react to taps. The uuid given there is what
    // the profile window receives.
    EXPECT_TRUE(header->TakesFocus());
    player.Tap("character_header");
    const auto profile = manager.GetUI(UITag::RoleInfo);
    ASSERT_TRUE(profile);
    EXPECT_EQ(profile->GetArgs<RoleInfoArg>()->uuid, "uuid7");
    manager.CloseAll(false);

    // Without a head there is no icon, and the background falls back to its first picture.
    header->SetFrame(0, 0, "uuid7", false);
    EXPECT_EQ(header->Child("icon")->Icon(), "");
    EXPECT_EQ(header->Child("bg_icon")->Icon(), "ui://Common2Package/tx_bg_1");
    EXPECT_FALSE(header->TakesFocus());
}

TEST_F(BarsTest, ABadgeIsAnEmblemOnAShape) {
    const auto logo = Show<ClubLogo>("club_logo");
    logo->SetBgID(102);
    logo->SetLogoID(202);
    // No emblem has this id, so the one of 202 stays.
    logo->SetLogoID(999);
    EXPECT_EQ(logo->Child("bg")->Icon(), "ui://CommonPackage/badge-hexagon-sky");
    EXPECT_EQ(logo->Child("icon")->Icon(), "ui://CommonPackage/emblem-heart");
}

TEST_F(BarsTest, TabsTellOfEachOtherOneThatIsChosen) {
    std::vector<int> chosen;
    const auto choose = [&](int tab) { chosen.push_back(tab); };
    const auto tabs = Show<CommonLeftTabNew>("common_left_tab_new");
    // Without tabs there is nothing to choose, so the callback stays silent although the last
    // argument is true.
    tabs->InitComp({}, choose, 0, true);
    EXPECT_EQ(chosen, std::vector<int>());
    // The flag on B hides it, but C keeps the index 2.
    tabs->InitComp({{"A", "icon/calendar"}, {"B", "icon/tasks", true}, {"C", "icon/gift"}}, choose, 0, true);
    Frame();
    EXPECT_FALSE(tabs->GetTabChildAt(1)->IsVisible());
    player.Tap("common_left_tab_new/sortList/2");
    player.Tap("common_left_tab_new/sortList/2");
    player.Tap("common_left_tab_new/sortList/0");
    // The first 0 comes from InitComp itself. The second tap on tab 2 changes nothing and is not
    // told. The exchange empties the list for the older widget.
    EXPECT_EQ(std::exchange(chosen, {}), (std::vector{0, 2, 0}));

    int back = 0;
    const auto older = Show<CommonLeftTab>("common_left_tab", {1000, 48});
    // Empty tabs and null callbacks must be accepted.
    older->InitComp("Friends", {}, nullptr, nullptr, 0, true);
    older->InitComp(
        "Friends", {"A", "B"}, [&] { ++back; }, choose, 0, false);
    Frame();
    player.Tap("common_left_tab/sortList/1");
    player.Tap("common_left_tab/backBtn");
    // With false as its last argument InitComp does not tell of the first tab, so only the tap is
    // recorded.
    EXPECT_EQ(chosen, std::vector{1});
    EXPECT_EQ(back, 1);
    // The rows come on the stage one after another.
    older->RemoveFromParent();
    // Coming back on the stage starts the animation again, with the rows unseen at first.
    root->AddChild(older);
    EXPECT_EQ(older->Child("sortList/1/title")->Alpha(), 0);
    player.Wait(0.2);
    EXPECT_EQ(older->Child("sortList/1/title")->Alpha(), 1);
}

TEST_F(BarsTest, ANumberStaysWithinItsBounds) {
    const auto stepper = Show<AddReduceProgress>("add_reduce_comp");
    std::vector<std::int64_t> told;
    // Listens at the root, so the event has to travel up from the stepper. The cast throws unless
    // the value is exactly an std::int64_t.
    root->On(AddReduceProgress::OnNumChange).Add([&](const Ref<Kui::EventContext>& context) {
        told.push_back(std::any_cast<std::int64_t>(context->Value()));
    });
    stepper->MaxNum = 2;
    stepper->SetNum(0);
    player.Tap("add_reduce_comp/reduceBtn");
    for (int i = 0; i < 3; ++i) player.Tap("add_reduce_comp/addBtn");
    stepper->SetNum(3);
    // SetNum(0) and the tap on reduceBtn together tell a single 0. Three taps on addBtn give 1 and
    // 2 and then meet MaxNum, and SetNum(3) is beyond it too, so neither is told.
    EXPECT_EQ(told, (std::vector<std::int64_t>{0, 1, 2}));
    EXPECT_EQ(stepper->Child("numTxt")->Text(), "2");
}

// Stands in for the chat as long as it lives. The constructor registers it and the destructor
// takes it out again, so no pointer to a dead object remains.
struct Messages final : IMessages {
    Messages() { Upstairs::Instance().Set(this); }
    // The cast names the interface, which a bare nullptr would leave open.
    ~Messages() override { Upstairs::Instance().Set(static_cast<IMessages*>(nullptr)); }
    std::vector<Ref<ImChatMessage>> GetAllMessageList() override { return All; }
    std::string GetLobbyChannelId() override { return "lobby_1"; }

    std::vector<Ref<ImChatMessage>> All;
};

TEST_F(BarsTest, TheNewestMessageShowsWhateverTheSenderPutIntoIt) {
    Messages messages;
    const auto bar = Show<CommonChatBar>("CommonChatBar");
    const auto text = [&] { return bar->Child("chatContent/content")->Text(); };
    const auto page = [&] {
        return bar->Child<Kui::Component>("chatContent")->Controller("type")->Selected();
    };
    // Sends a message as an event and returns it, without adding it to messages.All.
    const auto say = [&](const char* words, const char* sender, const char* to = "lobby_1",
                         ImChatType type = ImChatType::Room) {
        const auto message = MakeRef<ImChatMessage>();
        message->Text = words;
        message->Extra = sender;
        message->ReceiverId = to;
        message->ChatType = type;
        GameGlobal::Fire(Kavra::Client::EventConstants::OnChatChange, MakeRef<ChatEventArgs>(to, message));
        return message;
    };
    EXPECT_EQ(text(), "");
    say("hello", R"({"uuid": "u1", "name": "Dumpling"})");
    EXPECT_EQ(text(), "Dumpling: hello");
    EXPECT_EQ(page(), 0);
    say("psst", R"({"uuid": "u1", "name": "Dumpling"})", "u2", ImChatType::Private);
    // A private message does not replace the one in the bar.
    EXPECT_EQ(text(), "Dumpling: hello");

    // The sender's data is text from another player. Broken JSON, values that are no object and
    // fields of the wrong type may cost the name, but not the message.
    for (const char* const broken : {"", "{", "[1]", "7", "{}", R"({"uuid": {}, "name": null})"}) {
        say("hop", broken, "club_7");
        EXPECT_TRUE(text().ends_with("hop")) << broken;
        // A message to the club selects another page than one to the lobby.
        EXPECT_EQ(page(), 1);
    }

    // The player's own role may have another name by now.
    client->CharacterModule->RoleInfo = MakeRef<Kavra::Data::Info::QuenRoleInfo>();
    // The sender of "last" has this uuid too, so the bar takes the name from the role and not the
    // one in the message.
    client->CharacterModule->RoleInfo->uuid = "u1";
    client->CharacterModule->RoleInfo->name = "Walnut";
    // Each call also fires its event before the list is assigned.
    messages.All = {say("first", "{}"), say("last", R"({"uuid": "u1", "name": "Dumpling"})")};
    say("between", "{}");
    // An event without a message makes the bar look into the list. "between" was shown until now
    // but is not in there, so the last entry takes its place.
    GameGlobal::Fire(Kavra::Client::EventConstants::OnChatChange, MakeRef<ChatEventArgs>("lobby_1", nullptr));
    EXPECT_EQ(text(), "Walnut: last");
    player.Tap("CommonChatBar/btn_chat");
    EXPECT_TRUE(manager.GetUI(UITag::Chat));
}

}  // namespace
}  // namespace Quen
