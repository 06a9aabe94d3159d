#include "app/game/PlayMoney.h"
#include "client/modules/ActivityModule.h"
#include "client/modules/AvatarModule.h"
#include "client/modules/BagModule.h"
#include "gate/server/Goods.h"
#include "gate/server/Quests.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

constexpr std::int32_t kDiamonds = 3;
// A place for a saved outfit, which is there only with the month card.
constexpr std::uint32_t kPlace = 5;

class WelfareTest : public Evening {
protected:
    explicit WelfareTest(Publisher::SdkStandIn::Player answer = Publisher::SdkStandIn::AgreeToAll)
        : Evening({.java = std::make_shared<Publisher::SdkStandIn>(std::move(answer))}, false) {
        LogIn("Ann");
    }

    void WithAnn(const std::function<void(Gate::Server::Player&)>& action) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) { action(*players.All().front()); });
    }
    std::int64_t Diamonds() {
        std::int64_t count = 0;
        WithAnn([&](Gate::Server::Player& ann) { count = Gate::Server::Bags::Count(ann, kDiamonds); });
        return count;
    }
    void Open() {
        UIManager::Instance().CloseAll(true);
        UIManager::Instance().OpenUI(UITag::Welfare);
        Frame();
    }
    // Rewards show above everything, a little later. This closes them until the tap succeeds.
    void TapPastRewards(const std::string& path) {
        Until([&] { return TryTap(path) || (TryTap("CommonRewardWnd/btn_close"), false); });
    }
    static int Page() {
        return UIManager::Instance().GetUI(UITag::Welfare)->View()->Controller("page")->Selected();
    }
    // What the page of the month card shows.
    std::string Card() {
        return player->Find("MonthCardPage").As<Kui::Component>()->Controller("type")->SelectedPage();
    }
};

TEST_F(WelfareTest, EachButtonLeadsToItsPage) {
    for (int opening = 0; opening < 2; ++opening) {
        TapTo("btn_piggy_bank", UITag::Welfare);
        EXPECT_EQ(Page(), 2);
        // A button within the window leads there, too.
        Tap("topCoinBar/list/1/btn_add");
        EXPECT_EQ(Page(), 0);
        TapTo("BackTitleBtn", UITag::HUD);
        TapTo("btn_vip", UITag::Welfare);
        EXPECT_EQ(Page(), 0);
        TapTo("BackTitleBtn", UITag::HUD);
    }
}

TEST_F(WelfareTest, AMonthCardGivesSomethingEachDayAndKeepsOutfits) {
    Open();
    Tap("Toggle/sortList/1");
    const auto tapAs = [&](const char* from, const char* to) {
        Until([&] { return Card() == from; });
        TapPastRewards("MonthCardPage/btn_buy");
        Until([&] { return Card() == to; });
    };
    tapAs("buy", "ready");
    Open();
    EXPECT_EQ(Page(), 1) << "a gift waits there";
    const auto outfit = GameGlobal::CharacterModule()->GetAvatarInfo()->avatar;
    const auto saving = GameGlobal::Client()->AvatarModule->ClientSaveOutfitRequest(kPlace, outfit, 0);
    Until([&] { return saving.IsCompleted(); });
    ASSERT_TRUE(saving.GetResult());

    for (int day = 1; day <= 30; ++day) {
        SCOPED_TRACE(day);
        tapAs("ready", "taken");
        EXPECT_EQ(Diamonds(), 300 + day * 100);
        home.Server().Advance(Varnis::TimeSpan::FromDays(1));
    }
    tapAs("buy", "ready");
    WithAnn([](Gate::Server::Player& ann) {
        EXPECT_GT(ann.Role->Avatar->UnlockedOutfitSlot, kPlace);
        EXPECT_TRUE(ann.Role->Avatar->OutfitSaving->ContainsKey(kPlace));
    });
}

TEST_F(WelfareTest, ThePiggyBankOpensOnceItIsFull) {
    TapTo("btn_piggy_bank", UITag::Welfare);
    Tap("btn_get");
    EXPECT_TRUE(ShowsTip("The pig is not full yet. Run some more!"));
    WithAnn([](Gate::Server::Player& ann) {
        using enum Kavra::Data::Info::ConditonType;
        Gate::Server::Quests::Note(
            ann, {{GameRaceCompete, 20, 1}, {FriendLike, 20}, {MultiRaceJoin, 5}, {No1, 3, 3}});
    });
    Until([&] { return TryTap("btn_get"), Diamonds() == 600; });
    Until([&] {
        return player->Find("PiggyBankPage").As<Kui::Component>()->Controller("iscomplete")->Selected() == 1;
    });
}

// ---- With a question in the place of the publisher

class PlayMoneyTest : public WelfareTest {
protected:
    PlayMoneyTest() : WelfareTest(AnswerPublisher) {}
};

TEST_F(PlayMoneyTest, NobodyPaysUnasked) {
    Open();
    for (const bool pays : {false, true}) {
        SCOPED_TRACE(pays);
        Tap("ConsumePage/list/1");
        Until([&] { return IsOnTop(UITag::CommonConfirm); });
        const std::string question = player->Find("CommonConfirmWnd/desTxt")->Text();
        EXPECT_NE(question.find("Nothing is charged"), question.npos) << question;
        EXPECT_NE(question.find("¥18"), question.npos) << question;
        Tap(pays ? "bg/rightButton" : "bg/leftButton");
        Until([&] { return !pays || Diamonds() == 180; });
    }
}

}  // namespace
}  // namespace Quen
