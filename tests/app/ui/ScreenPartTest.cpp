#include <gtest/gtest.h>

#include "app/core/ChatMessages.h"
#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "app/ui/content/TurnByFinger.h"
#include "tests/app/ui/WidgetTest.h"

namespace Quen {
namespace {

using Kavra::Client::EventConstants;
using Varnis::MakeRef;
using Varnis::Task;
using Varnis::TaskCompletionSource;

class QuestionPage final : public IPage {
public:
    Lines Story;

protected:
    void OnAwake() override { Story.push_back("awakes"); }
    Task<> Refresh() override {
        Story.push_back("fills");
        return Task<>::FromResult();
    }
    void OnHide() override { Story.push_back("hides"); }
};

// Asks a server that answers when the test does.
class AskingWnd final : public UIBaseWnd {
public:
    UITag PackageTag() const override { return UITag::Wardrobe; }
    std::string ContentName() const override { return "outfits"; }

    TaskCompletionSource<int> Answer;
    std::vector<int> Heard;
    int Taps = 0;
    Lines Names;  // of the players about whom a row has heard

    QuestionPage& Question() { return Page<QuestionPage>("btn_save"); }
    void ShowInRow(const std::string& name) { rows_.Fill({name}); }

protected:
    void OnAwake() override {
        OnTap("btn_rotate", [this] { return Ask(); });
        OnTap("turn", [] { throw Varnis::IOException("The window behind it cannot be read."); });
        rows_.Begin(Part<Kui::List>("item_raw_list"), [this](const std::string& name, Kui::Component& row) {
            Begin(FillRow(Kui::Ref<Kui::Node>(row.shared_from_this()), name));
        });
    }

private:
    Task<> Ask() {
        ++Taps;
        Heard.push_back(co_await Here(Answer.GetTask()));
    }
    Task<> FillRow(Kui::Ref<Kui::Node> row, std::string name) {
        co_await Here(rows_.While(*row, Answer.GetTask()));
        Names.push_back(name);
    }

    Rows<std::string> rows_;
};

class ScreenPartTest : public ScreenTest {
protected:
    ScreenPartTest() {
        UIDefine::Instance().Factories["ShopWnd"] = [] {
            return Varnis::Ref<UIBaseWnd>(Varnis::MakeRef<AskingWnd>());
        };
        Open();
    }
    void Open() {
        manager.OpenUI(UITag::Shop);
        wnd = manager.GetUI(UITag::Shop).Cast<AskingWnd>();
    }
    void Tap() { wnd->View()->Child("btn_rotate")->Raise(Kui::Events::Click); }

    Varnis::Ref<AskingWnd> wnd;
};

TEST_F(ScreenPartTest, ASecondTapWaitsForTheFirstOnesAnswer) {
    Tap();
    Tap();
    EXPECT_EQ(wnd->Taps, 1);
    std::exchange(wnd->Answer, {}).SetResult(7);
    EXPECT_EQ(wnd->Heard, std::vector{7});
    Tap();
    EXPECT_EQ(wnd->Taps, 2);
    // A failure is reported, and the button works again.
    std::exchange(wnd->Answer, {}).SetException(std::make_exception_ptr(Varnis::TimeoutException()));
    Tap();
    EXPECT_EQ(wnd->Taps, 3);
}

TEST_F(ScreenPartTest, ASecondFingerDoesNotWhirlAFigureAround) {
    float turned = 0;
    const auto figure = wnd->View()->Child("btn_rotate");
    TurnByFinger(figure, [&](float degrees) { turned += std::abs(degrees); });
    const auto touch = [&](std::string_view event, std::int64_t finger, float place) {
        figure->Raise(event, {}, {finger, {place, 0}});
    };
    touch(Kui::Events::TouchBegin, 1, 100);
    touch(Kui::Events::TouchBegin, 2, 400);
    touch(Kui::Events::TouchMove, 1, 105);
    touch(Kui::Events::TouchMove, 2, 405);
    EXPECT_NEAR(turned, 2, 0.01F) << "each by its own way";
}

TEST_F(ScreenPartTest, ThePlayerHearsOfAButtonThatFails) {
    const auto layer = manager.GetLayer(UILayerTag::Floating);
    const auto showsTip = [&] {
        return std::ranges::any_of(layer->Children(), [&](const Kui::Ref<Kui::Node>& piece) {
            return piece->IsVisible() && piece->Position().X < layer->Size().X;
        });
    };
    ASSERT_FALSE(showsTip());
    wnd->View()->Child("turn")->Raise(Kui::Events::Click);
    EXPECT_TRUE(showsTip());
}

TEST_F(ScreenPartTest, AnAnswerCountsForItsOpeningOnly) {
    Tap();
    wnd->Close();
    Open();
    std::exchange(wnd->Answer, {}).SetResult(7);
    EXPECT_TRUE(wnd->Heard.empty());
    // Nor does a silent server leave the button dead.
    Tap();
    EXPECT_EQ(wnd->Taps, 2);
    manager.CloseAll(false);
    manager.UnCacheUI(UITag::Shop, true);
    wnd->Answer.SetResult(8);
    EXPECT_TRUE(wnd->Heard.empty());
}

// This happens when the one who was to answer has gone.
TEST_F(ScreenPartTest, AnAnswerThatNobodyCanGiveAnyMoreKeepsNoButton) {
    Tap();
    wnd->Answer = {};
    Tap();
    EXPECT_EQ(wnd->Taps, 2);
    std::exchange(wnd->Answer, {}).SetResult(7);
    EXPECT_EQ(wnd->Heard, std::vector{7});
}

TEST_F(ScreenPartTest, ARowHearsOnlyOfWhomItShows) {
    wnd->ShowInRow("Ann");
    wnd->ShowInRow("Bob");
    wnd->Answer.SetResult(1);
    EXPECT_EQ(wnd->Names, Lines{"Bob"});
}

TEST_F(ScreenPartTest, APageIsMadeWhenItFirstShowsAndHidesWithItsWindow) {
    QuestionPage& page = wnd->Question();
    page.Show();
    page.Show();
    EXPECT_EQ(std::exchange(page.Story, {}), (Lines{"awakes", "fills", "fills"}));
    wnd->Close();
    EXPECT_EQ(page.Story, Lines{"hides"});
    EXPECT_FALSE(page.View()->IsVisible());
}

// Hears events by their numbers and of modules, with and without an argument.
class HearingWnd final : public ToldWnd {
protected:
    void OnAwake() override {
        OnEvent(EventConstants::OnShopSuccess, [this] { Tell("shops"); });
        OnEvent(EventConstants::OnChatChange, [this](const auto&) { Tell("chats"); });
        OnEvent(ClientEvents::Items, [this](const auto& change) { return TellLater(change->type); });
        OnEvent(ClientEvents::Role, [this](const auto& change) { Tell(change->role->name.Str()); });
        OnEvent(
            [](auto& client) -> auto& { return client.CharacterModule->OnGameEnter; },
            [this] { Tell("enters"); });
    }

private:
    Task<> TellLater(int type) {
        co_await Here(Task<>::FromResult());
        Tell("gets " + std::to_string(type));
    }
};

class HearingTest : public WidgetTest {
protected:
    // What the window has heard when everything has happened once.
    Lines Heard() {
        ToldWnd::Take();
        GameGlobal::Fire(EventConstants::OnShopSuccess);
        GameGlobal::Fire(EventConstants::OnChatChange, MakeRef<ChatEventArgs>("lobby_1", nullptr));
        const auto items = MakeRef<Kavra::Data::Info::ItemChangeShowNotify>();
        items->type = 7;
        client->BagModule->ItemChangedNotification(items);
        const auto role = MakeRef<Kavra::Data::Info::ServerRoleInfoNotify>();
        role->role = MakeRef<Kavra::Data::Info::QuenRoleInfo>();
        role->role->name = "Ann";
        static_cast<void>(client->CharacterModule->OnRoleInfoChange.InvokeAsync(role));
        client->CharacterModule->OnGameEnter();
        return ToldWnd::Take();
    }
};

TEST_F(HearingTest, AWindowHearsEventsOfEachClientWhileItIsOpen) {
    const Lines all = {"Shop shops", "Shop chats", "Shop gets 7", "Shop Ann", "Shop enters"};
    UIDefine::Instance().Factories["ShopWnd"] = [] { return Varnis::Ref<UIBaseWnd>(MakeRef<HearingWnd>()); };
    manager.OpenUI(UITag::Shop);
    EXPECT_EQ(Heard(), all);
    manager.CloseUI(UITag::Shop);
    EXPECT_EQ(Heard(), Lines());
    manager.OpenUI(UITag::Shop);
    Begin();
    EXPECT_EQ(Heard(), all);
}

}  // namespace
}  // namespace Quen
