#include <optional>

#include "app/screens/shop/shop/AskFriendPage.h"
#include "app/ui/OwnOutfit.h"
#include "client/modules/AvatarModule.h"
#include "client/modules/StoreModule.h"
#include "framework/uikit/lists/List.h"
#include "tests/app/screens/SilentServer.h"
#include "tests/app/screens/shop/AnnsEvening.h"
#include "tests/tables/sheets/Changed.h"

namespace Quen {
namespace {

constexpr std::int32_t kCoins = 2, kDiamonds = 3, kTicket = 4, kGlasses = 102001, kYarnBalls = 103002,
                       kBunnySuit = 106001;
constexpr int kEars = 3, kSuits = 6;

class ShopTest : public AnnsEvening {
protected:
    std::string Text(const std::string& path) { return player->Find(path)->Text(); }
    void Choose(int shelf, int goods) {
        Tap("select_list/" + std::to_string(shelf));
        Tap("show_item_list/" + std::to_string(goods));
    }
};

TEST_F(ShopTest, ClothesAreTriedOnBeforeTheyAreBought) {
    Give(kCoins, 200);
    const Dressing worn = OwnOutfit::Instance().Get();
    const std::int64_t coins = Owned(kCoins);
    TapTo("btn_store", UITag::Shop);
    EXPECT_FALSE(CanTap("btn_buy")) << "nothing is chosen";
    const std::string value = Text("avatar_value/value");
    Choose(kSuits, 0);
    EXPECT_NE(Text("avatar_value/value"), value);
    Tap("btn_clear_clothes");
    EXPECT_EQ(Text("avatar_value/value"), value);
    EXPECT_FALSE(CanTap("btn_buy"));

    // This suit is too dear.
    Choose(kSuits, 0);
    Tap("btn_buy");
    Tap("btn_ok");
    const auto& price =
        (*Kavra::Data::GameDataManager::Instance().GetStoreTemplateByItemId(kBunnySuit)->cost)[0];
    const std::string missing = std::to_string(price->num - Owned(price->id));
    Until([&] { return ShowsTip("Coins: " + missing + " more, and it is yours!"); });
    EXPECT_EQ(Owned(kBunnySuit), 0);

    Choose(kEars, 1);
    EXPECT_EQ(Text("clothes_name"), "Yarn Balls");
    Tap("btn_buy");
    Tap("btn_ok");
    Until([&] { return SeenByHer(kYarnBalls) == 1; });
    EXPECT_EQ(Owned(kCoins), coins - 140);
    EXPECT_EQ(OwnOutfit::Instance().Get(), worn) << "she only has them";
    // What Ann owns lies behind the other things, and is not sold twice.
    Until([&] {
        TryTap("CommonRewardWnd/btn_close");
        return Text("shelves_name") == "Hair" && CanTap("select_list/3");
    });
    Choose(kEars, 8);
    EXPECT_EQ(Text("clothes_name"), "Yarn Balls");
    EXPECT_FALSE(player->Find("btn_buy").As<Kui::Button>()->IsEnabled());
}

TEST_F(ShopTest, TicketsAreBoughtByTheDozen) {
    Give(kDiamonds, 3000);
    const std::int64_t tickets = Owned(kTicket);
    TapTo("btn_store", UITag::Shop);
    Tap("Toggle/sortList/1");
    Until([&] { return CanTap("btn_buy"); });
    Tap("btn_buy");
    EXPECT_FALSE(CanTap("count/reduceBtn"));
    Tap("addTenBtn");
    Tap("count/addBtn");
    EXPECT_EQ(Text("ShopBuyConfirmWnd/cost_item"), "360");
    Tap("btn_ok");
    Until([&] { return SeenByHer(kTicket) == tickets + 12; });
    EXPECT_EQ(Owned(kDiamonds), SeenByHer(kDiamonds));

    // Ann may buy 87 more today. Nothing happens as long as the last purchase is under way.
    const auto buy = [&] {
        TryTap("CommonRewardWnd/btn_close");
        TryTap("btn_buy");
        return CanTap("btn_ok");
    };
    Until(buy);
    for (int i = 0; i < 9; ++i) Tap("addTenBtn");
    EXPECT_EQ(Text("ShopBuyConfirmWnd/cost_item"), "2610");
    Tap("btn_ok");
    Until([&] { return SeenByHer(kTicket) == tickets + 99; });
    // The tickets lie behind the other things now.
    Until([&] {
        TryTap("CommonRewardWnd/btn_close");
        return TryTap("show_item_list/8") && Text("clothes_name") == "Egg Ticket";
    });
    Until(buy);
    Tap("btn_ok");
    Until([&] { return ShowsTip("Choose how many first."); });
}

TEST_F(ShopTest, ALostConnectionBuysOnceOrNot) {
    Give(kDiamonds, 1000);
    for (const bool hasHeard : {false, true}) {
        SCOPED_TRACE(hasHeard);
        UIManager::Instance().CloseAll(true);
        Open(UITag::Shop);
        Tap("Toggle/sortList/1");
        Tap("btn_buy");
        Until([&] { return CanTap("btn_ok"); });
        const std::int64_t tickets = Owned(kTicket), diamonds = Owned(kDiamonds);
        TapAndLoseLine("btn_ok", hasHeard, [&] { return Owned(kTicket) > tickets; });
        Until([&] {
            TryTap("CommonRewardWnd/btn_close");
            TryTap("btn_buy");
            return CanTap("btn_ok");
        });
        EXPECT_EQ(Owned(kTicket), tickets + hasHeard);
        EXPECT_EQ(Owned(kDiamonds), diamonds - 30 * hasHeard);
        for (const std::int32_t item : {kTicket, kDiamonds}) EXPECT_EQ(SeenByHer(item), Owned(item)) << item;
        EXPECT_EQ(Text("giftLimitTxt"), hasHeard ? "98 of 99 left" : "99 of 99 left");
    }
}

TEST_F(ShopTest, WhoeverComesBackStandsBeforeTheSameShelf) {
    TapTo("btn_store", UITag::Shop);
    Choose(1, 1);
    const std::string chosen = Text("clothes_name");
    Tap("btn_buy");
    Until([&] { return CanTap("btn_ok"); });
    home.Server().Cut();
    ComeBack();
    UntilAllIsAnswered();
    EXPECT_TRUE(CanTap("btn_ok"));
    EXPECT_EQ(Text("clothes_name"), chosen);
    EXPECT_EQ(player->Find("show_item_list").As<Kui::List>()->Selected(), 1);
}

// No frame passes between the taps, so the answer comes after both.
TEST_F(ShopTest, ASlowLineAsksAboutWhatIsChosenNow) {
    TapTo("btn_store", UITag::Shop);
    UntilAllIsAnswered();
    Tap("Toggle/sortList/1");
    GameGlobal::StoreModule()->Restrictions->Clear();
    TryTap("btn_buy");
    TryTap("show_item_list/1");
    Until([&] { return CanTap("btn_ok"); });
    EXPECT_EQ(Text("ShopBuyConfirmWnd/CommonDialogBg/title"), Text("clothes_name"));
}

TEST_F(ShopTest, NobodyIsAskedHowMuchHeWantsOfWhatHasGoneMeanwhile) {
    TapTo("btn_store", UITag::Shop);
    UntilAllIsAnswered();
    Tap("Toggle/sortList/1");  // tickets lie there first
    Tap("btn_buy");
    Until([&] { return CanTap("btn_ok"); });
    std::optional<Changed<Varnis::Text>> over;
    home.Server().WithPlayers([&](Gate::Server::Players& players) {
        over.emplace(players.Lobby().Tables().GetStoreTemplate(kTicket)->EndTime, "2000-01-01 00:00:00");
    });
    home.Server().Cut();
    ComeBack();
    Until([&] { return CanTap("btn_buy"); });
}

TEST_F(ShopTest, WhoeverIsFasterThanTheServerKeepsHisChoice) {
    std::string chosen;
    {
        const SilentServer silent(home, "ClientGetPurchaseRestrictionsRequest");
        TapTo("btn_store", UITag::Shop);
        Until([&] { return silent.IsAsked(); });
        Tap("Toggle/sortList/1");
        Tap("show_item_list/1");
        chosen = Text("clothes_name");
        home.Server().Cut();
    }
    EXPECT_EQ(GameGlobal::StoreModule()->Restrictions->Count(), 0);
    ComeBack();
    UntilAllIsAnswered();
    EXPECT_GT(GameGlobal::StoreModule()->Restrictions->Count(), 0);
    EXPECT_EQ(Text("clothes_name"), chosen);
}

TEST_F(ShopTest, LimitsThatNobodyToldAreAskedForAgain) {
    TapTo("btn_store", UITag::Shop);
    Tap("Toggle/sortList/1");
    Until([&] { return CanTap("btn_buy"); });
    GameGlobal::StoreModule()->Restrictions->Clear();
    Tap("btn_buy");
    Until([&] { return CanTap("btn_ok"); });
}

// ---- A friend who pays, to whom nothing leads

class BegWnd final : public UIBaseWnd {
public:
    UITag PackageTag() const override { return UITag::Shop; }
    std::string ContentName() const override { return "ShopWnd"; }
    AskFriendPage& Question() { return Page<AskFriendPage>("ShopAskWnd"); }
};

TEST_F(ShopTest, AFriendWouldPayTheWholePrice) {
    UIDefine::Instance().Factories["ShopWnd"] = []() -> Varnis::Ref<UIBaseWnd> {
        return Varnis::MakeRef<BegWnd>();
    };
    Open(UITag::Shop);
    AskFriendPage& question = UIManager::Instance().GetUI(UITag::Shop).Cast<BegWnd>()->Question();
    question.Open(nullptr, 2);
    EXPECT_FALSE(question.IsHere());
    question.Open(Kavra::Data::GameDataManager::Instance().GetStoreTemplate(kGlasses), 2);
    EXPECT_EQ(Text("ShopAskWnd/cost_item"), "280");
    EXPECT_FALSE(CanTap("askBtn"));
}

}  // namespace
}  // namespace Quen
