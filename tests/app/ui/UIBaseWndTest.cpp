#include <gtest/gtest.h>

#include "app/ui/IPage.h"
#include "app/ui/UIBaseExtraWnd.h"
#include "app/ui/UIChildView.h"
#include "app/ui/Windows.h"
#include "tests/app/ui/Screens.h"

namespace Quen {
namespace {

using UIBaseWndTest = ScreenTest;

// Tells in which order its hooks run.
class ExtraWnd : public UIBaseExtraWnd {
public:
    inline static Lines Story;

    UITag PackageTag() const override { return UITag::Common; }
    std::string ContentName() const override { return "StandInWnd"; }

protected:
    void InitComponents() override { Story.push_back("finds"); }
    void RefreshFirstUI() override { Story.push_back("fills once"); }
    void BindButtonEvent() override { Story.push_back("binds"); }
    void BindListenEvent() override { Story.push_back("listens"); }
    void RefreshUI() override { Story.push_back("fills"); }
    void ReleaseButtonEvent() override { Story.push_back("unbinds"); }
    void ReleaseListenEvent() override { Story.push_back("is deaf"); }
};

TEST_F(UIBaseWndTest, BindsWhenItShowsAndLetsGoWhenItCloses) {
    UIDefine::Instance().Factories["ShopWnd"] = [] {
        return Varnis::Ref<UIBaseWnd>(Varnis::MakeRef<ExtraWnd>());
    };
    manager.OpenUI(UITag::Shop);
    EXPECT_EQ(std::exchange(ExtraWnd::Story, {}),
              (Lines{"finds", "fills once", "binds", "listens", "fills"}));
    manager.GetUI(UITag::Shop)->Close();
    EXPECT_EQ(std::exchange(ExtraWnd::Story, {}), (Lines{"unbinds", "is deaf"}));
    manager.OpenUI(UITag::Shop);
    EXPECT_EQ(std::exchange(ExtraWnd::Story, {}), (Lines{"binds", "listens", "fills"}));
    manager.CloseAll(false);
    manager.UnCacheUI(UITag::Shop, true);
    EXPECT_EQ(std::exchange(ExtraWnd::Story, {}), (Lines{"unbinds", "is deaf"}));
}

// Forgets itself, as windows do that are made anew each time.
class ShortWnd : public ExtraWnd {
    void Close() override {
        UIManager& manager = UIManager::Instance();
        manager.CloseUI(Info->Tag);
        manager.UnCacheUI(Info->Tag, true);
        ExtraWnd::Close();
    }
};

TEST_F(UIBaseWndTest, AWindowCanForgetItselfFromItsOwnButton) {
    UIDefine::Instance().Factories["ShopWnd"] = [] {
        return Varnis::Ref<UIBaseWnd>(Varnis::MakeRef<ShortWnd>());
    };
    manager.OpenUI(UITag::HUD);
    manager.OpenUI(UITag::Shop);
    const std::weak_ptr<UIBaseWnd> shop = manager.GetUI(UITag::Shop).Shared();
    shop.lock()->View()->Child<Kui::Button>("btn_back")->Click();
    Frame();
    EXPECT_TRUE(shop.expired());
    EXPECT_EQ(manager.GetTopUIBaseWnd()->Info->Tag, UITag::HUD);
}

class TitleView : public UIChildView<ToldWnd> {
public:
    explicit TitleView(ToldWnd& wnd) : UIChildView(wnd, "btn_back") {}
    void BindButtonEvent() override { ++Bound; }
    int Bound = 0;
};

class TitlePage : public IPage<ToldWnd> {
public:
    void SetActive(bool active) override { View->SetVisible(active); }
    void Dispose() override { View = nullptr; }
};

TEST_F(UIBaseWndTest, PagesAndViewsBelongToTheirWindow) {
    manager.OpenUI(UITag::Shop);
    const auto shop = manager.GetUI(UITag::Shop).Cast<ToldWnd>();
    TitleView view(*shop);
    // The window has no controller for it.
    view.OpenChildView();
    EXPECT_EQ(view.Bound, 1);

    TitlePage page;
    static_cast<IPage<>&>(page).Init(shop->View(), *shop);
    EXPECT_EQ(page.Wnd, shop.Get());
    page.SetActive(false);
    EXPECT_FALSE(shop->View()->IsVisible());
    UIDefine::Instance().Factories["TaskWnd"] = [] {
        return Varnis::Ref<UIBaseWnd>(Varnis::MakeRef<ShortWnd>());
    };
    manager.OpenUI(UITag::Task);
    EXPECT_THROW(static_cast<IPage<>&>(page).Init(nullptr, *manager.GetUI(UITag::Task)), std::bad_cast);
}

// On a screen that is a quarter longer than usual.
TEST_F(UIBaseWndTest, WhatMovesWhileSomethingLoadsFillsTheScreen) {
    UIDefine::Instance().Factories["LoadingWnd"] = MakeLoadingWnd;
    manager.OpenUI(UITag::Loading);
    const auto loading = manager.GetUI(UITag::Loading);
    const auto graph = loading->View()->Child<Kui::Graph>("fullscreen_bg_Graph");
    Until([&] { return static_cast<bool>(graph->ShownObject()); });
    const Engine::Vector3 scale = graph->ShownObject()->Transform().LocalScale();
    EXPECT_NEAR(scale.X, 125, 0.1);
    EXPECT_NEAR(scale.Y, 100, 0.1);
    loading->Close();
    EXPECT_TRUE(loading->IsDisposed());
}

}  // namespace
}  // namespace Quen
