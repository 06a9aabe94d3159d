#include "framework/uikit/lists/List.h"
#include "framework/uikit/lists/Scroller.h"
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

// A page that scrolls down, with a shelf in it that scrolls sideways.
constexpr const char* Rules = R"(Size: 400 300
Scrolls: down
Children:
  text: graph
    Size: 400 1300
  shelf: list
    At: 0 50
    Size: 400 100
    Row: tile
    Layout: row
)";

class ScrollerTest : public UiTest {
protected:
    void SetUp() override {
        Load({{"tile.txt", "Kind: button\nSize: 200 100\nControllers:\n  button: up down\n"},
              {"rules.txt", Rules}});
        page = Show("rules");
        rules = page->Scrolling();
        list = page->Child<List>("shelf");
        list->SetCount(10);
        shelf = list->Scrolling();
    }
    void Finger(::Window::FingerPhase phase, const Vector2& place) {
        root->Hear(::Window::FingerChange{3, phase, {place.X, 1080 - place.Y}});
        root->Step(0, 0.02);
    }

    Ref<Component> page;
    Ref<List> list;
    Ref<Scroller> rules, shelf;
    Story story;
};

using enum ::Window::FingerPhase;

TEST_F(ScrollerTest, GoesToPlacesAndShares) {
    EXPECT_EQ(rules->Range(), Vector2(0, 1000));
    rules->ScrollTo({50, 200});
    EXPECT_EQ(rules->Place(), Vector2(0, 200));
    EXPECT_EQ(page->Child("text")->ToScreen(Vector2()), Vector2(0, -200));
    rules->ScrollToShare({0, 0.5f}, true);
    EXPECT_EQ(rules->Place(), Vector2(0, 200));
    player.Wait(0.1);
    EXPECT_GT(rules->Place().Y, 200);
    EXPECT_LT(rules->Place().Y, 500);
    player.Wait(0.3);
    EXPECT_EQ(rules->Place(), Vector2(0, 500));
    // If the content becomes shorter, its end is shown.
    page->Child("text")->SetSize({400, 600});
    root->Picture();
    EXPECT_EQ(rules->Place(), Vector2(0, 300));
}

TEST_F(ScrollerTest, AFingerDragsTheOneThatLiesInItsWay) {
    list->OnClick().Add(story.Tells("click"));
    player.Drag("shelf", {-150, 10});
    EXPECT_EQ(rules->Place(), Vector2());
    EXPECT_NEAR(shelf->Place().X, 150, 30);
    player.Drag("shelf", {10, -90});
    EXPECT_NEAR(rules->Place().Y, 90, 30);
    EXPECT_NEAR(shelf->Place().X, 150, 30);
    EXPECT_EQ(story.Take(), Lines{});
    // A finger may move a little during a tap.
    rules->ScrollTo({});
    player.Drag("shelf", {5, -5});
    EXPECT_EQ(story.Take(), Lines{"click"});
}

TEST_F(ScrollerTest, AThumbThatRestsThereKeepsNobodyFromScrolling) {
    root->Hear(::Window::FingerChange{7, Began, {10, 900}});
    player.Drag("rules", {0, -100});
    EXPECT_NEAR(rules->Place().Y, 100, 30);
}

TEST_F(ScrollerTest, AnotherFingerThatComesLaterStopsNobody) {
    for (const bool stays : {false, true}) {
        rules->ScrollTo({});
        Finger(Began, {100, 250});
        root->Hear(::Window::FingerChange{7, Began, {200, 900}});
        if (!stays) root->Hear(::Window::FingerChange{7, Ended, {200, 900}});
        Finger(Moved, {100, 150});
        EXPECT_EQ(rules->Place().Y, 100) << stays;
        Finger(Ended, {100, 150});
        player.Wait(2);
    }
}

TEST_F(ScrollerTest, AShorterListIsNotEmptyBelowAThumbThatRestsThere) {
    list->SetVirtual();
    list->SetCount(10);
    shelf->ScrollToShare({0.9F, 0});
    Finger(Began, {10, 100});
    list->SetCount(3);
    EXPECT_EQ(shelf->Place(), shelf->Range());
}

// The rows that come into view use the objects of those that have gone.
TEST_F(ScrollerTest, AThumbThatRestsOnARowTapsNoOther) {
    list->OnClick().Add(story.Tells("click"));
    list->SetVirtual();
    list->SetCount(10);
    Finger(Began, {10, 100});
    shelf->ScrollTo({600, 0});
    Finger(Ended, {10, 100});
    EXPECT_EQ(story.Take(), Lines{});
}

// As when a message comes into a chat that somebody scrolls.
TEST_F(ScrollerTest, AFingerIsStrongerThanCode) {
    Finger(Began, {100, 250});
    Finger(Moved, {100, 150});
    rules->ScrollToShare({0, 1}, true);
    Finger(Moved, {100, 140});
    player.Wait(0.5);
    EXPECT_NEAR(rules->Place().Y, 110, 30);
}

TEST_F(ScrollerTest, WhatScrollsIsNoLongerPressed) {
    const auto tile = list->RowAt(0).Cast<Button>();
    Finger(Began, {100, 100});
    EXPECT_EQ(tile->Controller("button")->SelectedPage(), "down");
    Finger(Moved, {60, 100});
    Finger(Moved, {50, 100});
    EXPECT_EQ(tile->Controller("button")->SelectedPage(), "up");
}

TEST_F(ScrollerTest, RunsOnAndComesToRestInside) {
    const auto fling = [&](float way) {
        Finger(Began, {200, 200});
        for (int i = 1; i <= 5; ++i) Finger(Moved, {200, 200 + way * static_cast<float>(i)});
        Finger(Ended, {200, 200 + way * 5});
        return rules->Place().Y;
    };
    const float left = fling(-20);
    player.Wait(2);
    const float rest = rules->Place().Y;
    EXPECT_GT(rest, left + 50);
    EXPECT_LT(rest, 900);
    // A tap that stops the movement does not click.
    list->OnClick().Add(story.Tells("click"));
    fling(20);
    player.TapAt({100, 100});
    EXPECT_FALSE(rules->IsMoving());
    EXPECT_EQ(story.Take(), Lines{});
    fling(40);
    fling(40);
    player.Wait(2);
    EXPECT_EQ(rules->Place().Y, 0);
    // Beyond its end, the content gives way a little and then returns.
    Finger(Began, {200, 100});
    Finger(Moved, {200, 150});
    Finger(Moved, {200, 250});
    EXPECT_LT(rules->Place().Y, -20);
    EXPECT_GT(rules->Place().Y, -100);
    Finger(Ended, {200, 250});
    player.Wait(0.5);
    EXPECT_EQ(rules->Place().Y, 0);
}

TEST_F(ScrollerTest, TheWheelTurnsTheInnermostThatCanGoOn) {
    player.Turn("shelf", -1);
    player.Wait(0.5);
    EXPECT_GT(shelf->Place().X, 50);
    EXPECT_EQ(rules->Place().Y, 0);
    shelf->ScrollToShare({1, 0});
    player.Turn("shelf", -1);
    player.Turn("shelf", -1);
    player.Wait(0.5);
    EXPECT_EQ(rules->Place().Y, 240);
    player.Turn("rules", 9);
    player.Wait(0.5);
    EXPECT_EQ(rules->Place().Y, 0);
}

TEST_F(ScrollerTest, TheArrowKeysReachWhatIsScrolledOut) {
    list->SetVirtual();
    list->SetCount(10);
    root->SetFocus(list->RowAt(0));
    for (int i = 0; i < 12; ++i) root->Hear(::Window::KeyChange{::Window::Key::Right, true});
    EXPECT_EQ(list->IndexOfRow(*root->Focus()), 9);
    for (int i = 0; i < 4; ++i) root->Hear(::Window::KeyChange{::Window::Key::Left, true});
    EXPECT_EQ(list->IndexOfRow(*root->Focus()), 5);
    EXPECT_TRUE(root->CanTouch(*root->Focus()));
}

TEST_F(ScrollerTest, ThePlayerCannotTapWhatIsScrolledOut) {
    EXPECT_EQ(player.WhatIsInTheWay(list->RowAt(9)), "\"rules/shelf\" has to be scrolled first");
    shelf->ScrollToShare({1, 0});
    EXPECT_EQ(player.WhatIsInTheWay(list->RowAt(9)), "");
}

TEST_F(ScrollerTest, ItsComponentCanGoWhileItMoves) {
    rules->ScrollToShare({0, 1}, true);
    player.Wait(0.1);
    page->Dispose();
    player.Wait(0.1);
    rules->ScrollTo({0, 5});
    EXPECT_EQ(rules->Range(), Vector2());
}

}  // namespace
}  // namespace Kui
