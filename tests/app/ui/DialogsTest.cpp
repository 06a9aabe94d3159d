#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/Windows.h"
#include "app/ui/dialogs/CommonConfirmArgs.h"
#include "app/ui/dialogs/CommonRewardWnd.h"
#include "app/ui/widgets/CommonItem.h"
#include "client/modules/CharacterModule.h"
#include "tests/app/ui/WidgetTest.h"

namespace Quen {
namespace {

using Kavra::Data::Rows::AvatarPart;
using Varnis::MakeRef;
using Varnis::Ref;

class DialogsTest : public WidgetTest {
protected:
    DialogsTest() {
        UIDefine::Instance().Factories["CommonConfirmWnd"] = MakeCommonConfirmWnd;
        UIDefine::Instance().Factories["CommonRewardWnd"] = MakeCommonRewardWnd;
    }

    void Ask(const char* question, std::function<void()> confirm, const char* title = "",
             const char* button = " ", std::function<void()> cancel = nullptr) {
        const auto args = MakeRef<CommonConfirmArgs>();
        args->Title = title;
        args->Des = question;
        args->type = 2;
        args->ConfirmBtnTxt = button;
        args->ConfirmAction = std::move(confirm);
        args->CancelAction = std::move(cancel);
        manager.OpenUI(UITag::CommonConfirm, args);
        Frame();
    }
    void Reward(const std::vector<std::int32_t>& items) {
        const auto args = MakeRef<CommonRewardArgs>();
        for (const std::int32_t id : items) {
            args->Rewards.push_back(MakeRef<Kavra::Data::Rows::Item>());
            args->Rewards.back()->id = id;
            args->Rewards.back()->num = 1;
        }
        manager.OpenUI(UITag::CommonReward, args);
        player.Wait(0.6);
    }
    std::string TextOf(const char* path) { return player.Find(path)->Text(); }
};

TEST_F(DialogsTest, EachQuestionHasItsOwnTextsAndAnswer) {
    manager.OpenUI(UITag::HUD);
    manager.OpenUI(UITag::Shop);
    std::string answers;
    Ask(
        "Buy it?", [&] { answers += "bought "; }, "Shop", "Buy");
    EXPECT_EQ(TextOf("CommonConfirmWnd/desTxt"), "Buy it?");
    EXPECT_EQ(TextOf("CommonConfirmWnd/bg/title"), "Shop");
    EXPECT_EQ(TextOf("CommonConfirmWnd/bg/rightButton"), "Buy");
    player.Tap("CommonConfirmWnd/bg/rightButton");
    EXPECT_FALSE(manager.GetUI(UITag::CommonConfirm));

    // What the answer opens stays, also when it is another question.
    Ask("Wear it?", [&] { Ask("Sure?", [&] { answers += "worn "; }); });
    const std::string own = TextOf("CommonConfirmWnd/bg/title");
    EXPECT_NE(own, "Shop");
    EXPECT_NE(TextOf("CommonConfirmWnd/bg/rightButton"), "Buy");
    player.Tap("CommonConfirmWnd/bg/rightButton");
    EXPECT_EQ(TextOf("CommonConfirmWnd/desTxt"), "Sure?");
    player.Tap("CommonConfirmWnd/bg/rightButton");
    Ask("Leave?", [&] { answers += "left "; });
    player.Tap("CommonConfirmWnd/bg/closeDialogBtn");
    Ask("Leave?", [&] { answers += "left "; });
    player.Tap("CommonConfirmWnd/bg/leftButton");
    EXPECT_EQ(answers, "bought worn ");
    EXPECT_EQ(manager.GetTopUIBaseWnd()->Info->Tag, UITag::Shop);
}

TEST_F(DialogsTest, WhateverClosesAQuestionWithoutAYesIsANo) {
    manager.OpenUI(UITag::HUD);
    const std::function<void()> ways[] = {
        [&] { player.Tap("CommonConfirmWnd/bg/leftButton"); },
        [&] { player.Tap("CommonConfirmWnd/bg/closeDialogBtn"); },
        [&] { player.Strike(Window::Key::Escape); },
        [&] { manager.CloseAll(true); },
    };
    for (const auto& close : ways) {
        std::string answers;
        Ask(
            "Leave?", [&] { answers += "yes "; }, "", " ", [&] { answers += "no "; });
        close();
        EXPECT_EQ(answers, "no ");
        EXPECT_FALSE(manager.GetUI(UITag::CommonConfirm));
    }
}

TEST_F(DialogsTest, PresentsAreShownUsedAndWorn) {
    constexpr std::int32_t kHair = 100004, kHead = 101004, kJar = 2002, kUnknown = 999'999;
    LogIn("ann");
    int seen = 0;
    client->Register(Kavra::Client::EventConstants::OnCommonRewardWndClose,
                     Kavra::Client::EventHandle0([&] { ++seen; }));
    const auto page = [&] {
        return manager.GetUI(UITag::CommonReward)->View()->Controller("button_type")->SelectedPage();
    };

    Reward({kJar, kUnknown, kHair});
    EXPECT_EQ(page(), "plain");
    const auto list = manager.GetUI(UITag::CommonReward)->View()->Child<Kui::List>("rewards");
    EXPECT_EQ(list->Count(), 2);
    EXPECT_EQ(list->RowAt(1).As<CommonItem>()->TemplateID(), kHair);
    player.Tap("CommonRewardWnd/btn_close");
    EXPECT_FALSE(manager.GetUI(UITag::CommonReward));
    EXPECT_EQ(seen, 1);

    Own(kJar, 1);
    Reward({kJar});
    EXPECT_EQ(page(), "usable");
    player.Tap("CommonRewardWnd/btn_open_item");
    Until([&] { return client->BagModule->GetItemAmountByTemplateID(kJar) == 0; });

    const auto worn = [&](AvatarPart part) {
        return client->CharacterModule->GetAvatarInfo()->avatar->Get(part);
    };
    Own(kHair, 1);
    Reward({kHair});
    EXPECT_EQ(page(), "wearable");
    player.Tap("CommonRewardWnd/btn_open_item");
    Until([&] { return worn(AvatarPart::Hair) == kHair; });
    EXPECT_EQ(worn(AvatarPart::Skeleton), Kavra::Data::GameDataManager::DefaultSkeleton);

    Own(kHead, 1);
    Reward({kHead});
    player.Tap("CommonRewardWnd/btn_open_item");
    Until([&] { return worn(AvatarPart::Head) == kHead; });
    EXPECT_EQ(seen, 1);
}

}  // namespace
}  // namespace Quen
