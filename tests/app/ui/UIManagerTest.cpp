#include <gtest/gtest.h>

#include "app/ui/Utilities.h"
#include "tests/app/ui/Screens.h"

namespace Quen {
namespace {

using namespace std::chrono_literals;

class UIManagerTest : public ScreenTest {
protected:
    // The tags of all open windows, from the lowest.
    std::vector<UITag> Open() {
        std::vector<UITag> tags;
        for (const UIBaseInfo& info : UIDefine::Map())
            if (manager.GetUI(info.Tag)) tags.push_back(info.Tag);
        return tags;
    }
};

TEST_F(UIManagerTest, WindowsPauseWhatTheyCoverAndBringItBack) {
    manager.OpenUI(UITag::HUD);
    manager.OpenUI(UITag::Shop);
    manager.OpenUI(UITag::Email);  // lies over them
    manager.CloseUI(UITag::Email);
    EXPECT_EQ(ToldWnd::Take(), (Lines{"HUD awakes", "HUD shows", "Shop awakes", "Shop shows", "Email awakes",
                                      "Email shows", "Email pauses", "Email hides"}));
    manager.OpenUI(UITag::Gacha);
    manager.OpenUI(UITag::Gacha);
    manager.CloseUI(UITag::Gacha);
    EXPECT_EQ(ToldWnd::Take(), (Lines{"Shop pauses", "Gacha awakes", "Gacha shows", "Gacha resumes",
                                      "Gacha pauses", "Gacha hides", "Shop resumes"}));
    // This window is not open: closing it closes all windows above the town.
    manager.OpenUI(UITag::Gacha);
    ToldWnd::Take();
    manager.CloseUI(UITag::Task);
    EXPECT_EQ(ToldWnd::Take(),
              (Lines{"Gacha pauses", "Gacha hides", "Shop pauses", "Shop hides", "HUD resumes"}));
    manager.CloseAll(false);
    EXPECT_EQ(manager.GetTopUIBaseWnd(), nullptr);
}

TEST_F(UIManagerTest, AWindowThatClosedMeanwhileLeavesTheOthersAlone) {
    manager.OpenUI(UITag::HUD);
    manager.OpenUI(UITag::Shop);
    const auto shop = manager.GetUI(UITag::Shop);
    EXPECT_TRUE(manager.CloseIfOpen(UITag::Shop));
    manager.OpenUI(UITag::Task);
    ToldWnd::Take();
    shop->Close();
    EXPECT_FALSE(manager.CloseIfOpen(UITag::Shop));
    EXPECT_EQ(ToldWnd::Take(), Lines());
    EXPECT_EQ(Open(), (std::vector{UITag::HUD, UITag::Task}));
}

struct Goods final : IArgs {};
struct Friends final : IArgs {};

TEST_F(UIManagerTest, KeepsArgumentsUntilThereAreOthers) {
    const auto goods = Varnis::MakeRef<Goods>();
    manager.OpenUI(UITag::Shop, goods);
    const auto shop = manager.GetUI(UITag::Shop);
    manager.CloseUI(UITag::Shop);
    manager.OpenUI(UITag::Shop);
    EXPECT_EQ(manager.GetUI(UITag::Shop), shop);
    EXPECT_EQ(shop->GetArgs<Goods>(), goods);
    EXPECT_THROW(shop->GetArgs<Friends>(), Varnis::InvalidCastException);
}

TEST_F(UIManagerTest, OnlyClosedWindowsAreForgottenAfterTenMinutes) {
    manager.OpenUI(UITag::HUD);
    manager.OpenUI(UITag::Task);
    manager.OpenUI(UITag::Shop);
    manager.CloseUI(UITag::Shop);
    Frame(599s);
    manager.OpenUI(UITag::Email);
    manager.CloseUI(UITag::Email);
    ToldWnd::Take();
    Frame(2s);
    manager.OpenUI(UITag::Gacha);
    EXPECT_EQ(ToldWnd::Take(), (Lines{"Task pauses", "Shop ends", "Gacha awakes", "Gacha shows"}));
    Frame(3600s);
    manager.CloseUI(UITag::Gacha);
    EXPECT_EQ(ToldWnd::Take(), (Lines{"Gacha pauses", "Gacha hides", "Email ends", "Task resumes"}));
    EXPECT_EQ(Open(), (std::vector{UITag::HUD, UITag::Task}));
}

// Two invitations, and a window that the player opens before their time is up.
TEST_F(UIManagerTest, WhatLiesOverWindowsClosesAlone) {
    manager.OpenUI(UITag::HUD);
    manager.OpenUI(UITag::Email);
    const auto first = manager.GetUI(UITag::Email);
    manager.OpenUI(UITag::Email);
    const auto second = manager.GetUI(UITag::Email);
    manager.OpenUI(UITag::Shop);
    ToldWnd::Take();
    first->Close();
    EXPECT_FALSE(manager.IsOpen(*first));
    EXPECT_TRUE(manager.IsOpen(*second));
    EXPECT_TRUE(manager.IsOnTop(UITag::Shop));
    manager.CloseUI(UITag::Email);
    manager.CloseUI(UITag::Email);
    EXPECT_EQ(Open(), (std::vector{UITag::HUD, UITag::Shop}));
    EXPECT_EQ(ToldWnd::Take(),
              (Lines{"Email pauses", "Email hides", "Email pauses", "Email hides", "Email ends"}));
}

TEST_F(UIManagerTest, ASecondWindowOfATagGoesWhenItCloses) {
    manager.OpenUI(UITag::Email);
    const auto first = manager.GetUI(UITag::Email);
    manager.OpenUI(UITag::Email);
    const auto second = manager.GetUI(UITag::Email);
    EXPECT_NE(first, second);
    manager.CloseAll(false);
    EXPECT_TRUE(first->IsDisposed());
    EXPECT_FALSE(second->IsDisposed());
}

// The package of a window stays as long as one of its windows is open.
TEST_F(UIManagerTest, PackagesGoWithTheLastWindow) {
    UIDefine::Instance().Factories["AlertWnd"] = [] {
        return Varnis::Ref<UIBaseWnd>(Varnis::MakeRef<UIBaseWnd>());
    };
    const auto hasPackage = [] { return !Utilities::GetItemUrl(UITag::Alert, "AlertWnd").empty(); };
    manager.OpenUI(UITag::Alert);
    manager.OpenUI(UITag::Alert);
    manager.CloseUI(UITag::Alert);
    manager.UnCacheUI(UITag::Alert, true);
    EXPECT_TRUE(hasPackage());
    manager.CloseUI(UITag::Alert);
    manager.UnCacheUI(UITag::Alert, true);
    EXPECT_FALSE(hasPackage());

    // This window was closed long ago.
    manager.OpenUI(UITag::Alert);
    manager.CloseUI(UITag::Alert);
    EXPECT_TRUE(hasPackage());
    Frame(601s);
    manager.OpenUI(UITag::Shop);
    EXPECT_FALSE(hasPackage());
}

TEST_F(UIManagerTest, WhatCannotBeOpenedChangesNothing) {
    UIDefine::Instance().Factories["GachaWnd"] = []() -> Varnis::Ref<UIBaseWnd> {
        throw Varnis::IOException("It is broken.");
    };
    manager.OpenUI(UITag::Shop);
    ToldWnd::Take();
    EXPECT_THROW(manager.OpenUI(UITag::Gacha), Varnis::IOException);
    EXPECT_EQ(ToldWnd::Take(), (Lines{"Shop pauses", "Shop resumes"}));
    EXPECT_THROW(manager.OpenUI(UITag::ActivityCenter), Varnis::InvalidOperationException);
    EXPECT_THROW(manager.OpenUI(UITag::Common2), Varnis::InvalidOperationException);
    EXPECT_EQ(Open(), std::vector{UITag::Shop});
    manager.OpenUI(UITag::ServerList);
    EXPECT_EQ(manager.GetTopUIBaseWnd()->Info->Tag, UITag::Login);
}

class FailingWnd final : public ToldWnd {
    void OnPause() override { throw Varnis::IOException("It cannot pause."); }
    void OnHide() override { throw Varnis::IOException("It cannot hide."); }
};

TEST_F(UIManagerTest, AWindowClosesEvenIfItFailsMeanwhile) {
    UIDefine::Instance().Factories["GachaWnd"] = [] {
        return Varnis::Ref<UIBaseWnd>(Varnis::MakeRef<FailingWnd>());
    };
    manager.OpenUI(UITag::Shop);
    manager.OpenUI(UITag::Gacha);
    const auto gacha = manager.GetUI(UITag::Gacha);
    manager.CloseAll(false);
    EXPECT_FALSE(gacha->IsHere());
    EXPECT_EQ(gacha->Parent(), nullptr);
    EXPECT_EQ(Open(), std::vector<UITag>());
}

// The notch is on the left.
TEST_F(UIManagerTest, WindowsStayClearOfNotchesAndBackgroundsDoNot) {
    UIDefine::Instance().Factories["ShopWnd"] = [] {
        return Varnis::Ref<UIBaseWnd>(Varnis::MakeRef<FullWnd>());
    };
    manager.OpenUI(UITag::Shop);
    const auto shop = manager.GetUI(UITag::Shop);
    const auto place = [&](const Kui::Node& node) {
        const Kui::Affine toScreen = node.ToScreen();
        return toScreen(Kui::Rectangle(0, 0, node.Size().X, node.Size().Y));
    };
    EXPECT_EQ(place(*shop), Kui::Rectangle(90, 0, 2310, 1080));
    const auto background = shop->View()->Child("fullscreen_bg");
    const Kui::Rectangle covered = place(*background);
    EXPECT_NEAR(covered.Center().X, 1200, 0.01);
    EXPECT_GE(covered.Width, 2399.9);
    EXPECT_GE(covered.Height, 1079.9);

    window->Resize({.size = {1600, 1200}});
    Frame();
    Frame();
    EXPECT_EQ(place(*shop), Kui::Rectangle(0, 0, 1600, 1200));
    EXPECT_GE(place(*background).Height, 1199.9);
}

}  // namespace
}  // namespace Quen
