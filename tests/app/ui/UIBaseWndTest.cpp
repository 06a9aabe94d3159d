#include <gtest/gtest.h>

#include "app/ui/Windows.h"
#include "platform/engine/puppets/Puppet.h"
#include "tests/app/ui/Screens.h"
#include "tests/platform/engine/view/IdlePainter.h"

namespace Quen {
namespace {

using UIBaseWndTest = ScreenTest;

// A window that is made anew each time.
class ShortWnd final : public FullWnd {
    void Close() override { CloseForGood(); }
};

TEST_F(UIBaseWndTest, AWindowCanForgetItselfFromItsOwnButton) {
    UIDefine::Instance().Factories["ShopWnd"] = [] {
        return Varnis::Ref<UIBaseWnd>(Varnis::MakeRef<ShortWnd>());
    };
    manager.OpenUI(UITag::HUD);
    manager.OpenUI(UITag::Shop);
    const std::weak_ptr<UIBaseWnd> shop = manager.GetUI(UITag::Shop).Shared();
    shop.lock()->View()->Child<Kui::Button>("backTitleBtn")->Click();
    Frame();
    EXPECT_TRUE(shop.expired());
    EXPECT_EQ(manager.GetTopUIBaseWnd()->Info->Tag, UITag::HUD);
}

// Has the pictures of windows ready when the test says so.
class SlowPainter : public Engine::IdlePainter {
public:
    bool Prepare(const Engine::Overlay&) override { return IsReady; }
    bool IsReady = false;
};
class LoadingWndTest : protected SlowPainter, public ScreenTest {};

// The screen is a quarter longer than usual.
TEST_F(LoadingWndTest, WhatMovesWhileSomethingLoadsFillsTheScreen) {
    UIDefine::Instance().Factories["LoadingWnd"] = MakeLoadingWnd;
    manager.OpenUI(UITag::Loading);
    const auto loading = manager.GetUI(UITag::Loading);
    const auto graph = loading->View()->Child<Kui::Graph>("fullscreen_bg_Graph");
    Until([&] { return static_cast<bool>(graph->ShownObject()); });
    const Engine::Vector3 scale = graph->ShownObject()->Transform().LocalScale();
    EXPECT_NEAR(scale.X, 125, 0.1);
    EXPECT_NEAR(scale.Y, 100, 0.1);
    const auto layer = loading->Parent();
    const auto message = Kui::MakeRef<Kui::Component>();
    layer->AddChild(message);
    application.SetPainter(this);
    loading->Close();
    EXPECT_TRUE(loading->IsDisposed());
    for (int i = 0; i < 60; ++i) Frame();
    ASSERT_FALSE(graph->IsDisposed()) << "nothing else can show yet";
    EXPECT_EQ(graph->ShownObject()->FindComponent<Engine::Puppet>()->Opacity, 1);
    IsReady = true;
    // The picture fades out over what has come, but below messages, and fingers go through it.
    EXPECT_TRUE(graph->IsOnScreen());
    EXPECT_LT(layer->IndexOf(*graph->Parent()), layer->IndexOf(*message));
    EXPECT_FALSE(Kui::Root::Current().CanTouch(*graph));
    Until([&] { return graph->IsDisposed(); });
}

}  // namespace
}  // namespace Quen
