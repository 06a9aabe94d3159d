/*
 * Drives the interface with keys alone: Tab and the arrows move the focus, Return and Space tap
 * what has it, and Escape taps a button marked for going back. The tests share one window whose
 * buttons have no look of their own, so a change in the drawn points can only come from the focus
 * ring. Several windows can be shown at once, and the one shown last lies on top.
 */
#include "framework/uikit/lists/Scroller.h"
#include "framework/uikit/nodes/Graph.h"
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

using ::Window::Key;

// Two buttons cannot be touched: one is hidden, and one lies under the cover, which has the same
// place and size. The cover is also what gives the picture its first points.
constexpr const char* Window = R"(Size: 600 400
Children:
  close: button
    Item: key
    At: 500 0
    Back: yes
  a: button
    Item: key
    At: 0 0
  b: button
    Item: key
    At: 200 0
  hidden: button
    Item: key
    At: 400 0
    Hidden: yes
  c: button
    Item: key
    At: 10 200
  covered: button
    Item: key
    At: 200 200
  cover: graph
    At: 200 200
    Size: 100 100
    Colour: Sun
)";

class KeysTest : public UiTest {
protected:
    void SetUp() override {
        Load({{"key.txt", "Kind: button\nSize: 100 100\n"},
              {"window.txt", Window},
              {"names.txt", "Size: 100 100\nScrolls: down\nChildren:\n  all: graph\n    Size: 100 1000\n"},
              {"ring.svg",
               R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8" viewBox="0 0 8 8"/>)"}});
        root->Settings.FocusRing = "ui://Test/ring";
    }
    void Press(Key key) { player.Strike(key); }
    // Returns an empty string if nothing has the focus after the key.
    std::string FocusAfter(Key key) {
        Press(key);
        return root->Focus() ? root->Focus()->Name() : "";
    }
    // Compares the picture with that of the first call, which must be made while there is no ring.
    bool ShowsRing() {
        // A count of 0 means that no comparison has been stored yet, so the first picture must
        // contain at least one point.
        const std::size_t points = root->Picture().Points.size();
        if (pointsWithout_ == 0) pointsWithout_ = points;
        return points > pointsWithout_;
    }

private:
    std::size_t pointsWithout_ = 0;
};

TEST_F(KeysTest, MoveAFocusThatOneSeesToWhatAFingerCouldTouch) {
    const auto window = Show("window");
    EXPECT_FALSE(ShowsRing());
    // Tab follows neither the source, which begins with close, nor the rows, where close lies
    // beside b. It leaves out the hidden and the covered button, visits close last and then starts
    // again at a.
    for (const char* next : {"a", "b", "c", "close", "a"}) EXPECT_EQ(FocusAfter(Key::Tab), next);
    EXPECT_TRUE(ShowsRing());
    EXPECT_EQ(FocusAfter(Key::Right), "b");
    EXPECT_EQ(FocusAfter(Key::Right), "close");
    EXPECT_EQ(FocusAfter(Key::Right), "close") << "there is nothing further on that side";
    EXPECT_EQ(FocusAfter(Key::Left), "b");
    // The covered button lies straight below b but cannot be touched, so the focus goes to c at 10
    // 200.
    EXPECT_EQ(FocusAfter(Key::Down), "c");
    EXPECT_EQ(FocusAfter(Key::Up), "a");
    // Shift is pressed and not released, so the next Tab goes backwards, from a to close.
    root->Hear(::Window::KeyChange{Key::LeftShift, true});
    EXPECT_EQ(FocusAfter(Key::Tab), "close");
    // The cover now lies on close, which has the focus. The ring disappears, and it returns as
    // soon as the cover has moved away, with no new key.
    window->Child("cover")->SetPosition({500, 0});
    EXPECT_FALSE(ShowsRing()) << "something lies over it";
    window->Child("cover")->SetPosition({200, 200});
    EXPECT_TRUE(ShowsRing());
    // This place is empty, so the ring goes because of the touch itself and not because another
    // button is hit.
    player.TapAt({5, 350});
    EXPECT_FALSE(ShowsRing()) << "who plays with a finger needs none";
}

TEST_F(KeysTest, EnterTapsForAsLongAsItIsHeld) {
    const auto window = Show("window");
    Story story;
    window->Child("b")->OnClick().Add(story.Tells("clicked"));
    window->Child("b")->On(Events::TouchBegin).Add(story.Tells("pressed"));
    // Nothing has the focus yet, so Return has nothing to tap.
    Press(Key::Return);
    EXPECT_EQ(story.Take(), Lines());
    Press(Key::Tab);
    Press(Key::Tab);
    root->Hear(::Window::KeyChange{Key::Return, true});
    // A second message for a key that is still down must not begin another touch. The click comes
    // only with the release.
    root->Hear(::Window::KeyChange{Key::Return, true, true});
    EXPECT_EQ(story.Take(), Lines{"pressed"});
    root->Hear(::Window::KeyChange{Key::Return, false});
    EXPECT_EQ(story.Take(), Lines{"clicked"});
    window->Child("b")->SetVisible(false);
    Press(Key::Return);
    EXPECT_EQ(story.Take(), Lines());
}

TEST_F(KeysTest, WhatCallsForTheFocusHasItUntilThePlayerMovesIt) {
    const auto window = Show("window");
    Story story;
    for (const char* const name : {"a", "b"}) window->Child(name)->OnClick().Add(story.Tells(name));
    const auto b = window->Child<Button>("b");
    b->SetCallsForFocus(true);
    // Both keys tap b although the focus was never moved there.
    for (const Key key : {Key::Return, Key::Space}) Press(key);
    EXPECT_EQ(story.Take(), (Lines{"b", "b"}));
    // The first Tab lands on the button that calls for the focus, not on a, which would otherwise
    // come first.
    EXPECT_EQ(FocusAfter(Key::Tab), "b");
    EXPECT_EQ(FocusAfter(Key::Left), "a");
    Press(Key::Space);
    EXPECT_EQ(story.Take(), Lines{"a"});
    // A hidden button loses the focus. It returns to the button that calls for it.
    window->Child("a")->SetVisible(false);
    Press(Key::Return);
    EXPECT_EQ(story.Take(), Lines{"b"});
}

TEST_F(KeysTest, NothingIsTappedThatShowsNoFocus) {
    const auto window = Show("window");
    Story story;
    for (const char* const name : {"a", "b"}) window->Child(name)->OnClick().Add(story.Tells(name));
    EXPECT_EQ(FocusAfter(Key::Tab), "a");
    // The touch hides the focus that Tab gave to a. From then on the keys tap nothing, so that the
    // player never sets off a button without seeing which one.
    player.TapAt({5, 350});
    for (const Key key : {Key::Return, Key::Space}) Press(key);
    EXPECT_EQ(story.Take(), Lines());
    window->Child<Button>("b")->SetCallsForFocus(true);
    Press(Key::Return);
    EXPECT_EQ(story.Take(), Lines{"b"});
}

TEST_F(KeysTest, ArrowsScrollWhereNothingTakesTheFocus) {
    const auto window = Show("window");
    const auto names = Show("names");
    names->SetPosition({700, 0});
    const auto place = [&](Key key) {
        Press(key);
        // Gives the scrolling time to come to rest before its place is read.
        player.Wait(1);
        return names->Scrolling()->Place().Y;
    };
    Press(Key::Tab);
    EXPECT_EQ(place(Key::Down), 0) << "the focus moves on first";
    // The focus is on c, and nothing lies below it, so the same key now scrolls the list.
    const float notch = place(Key::Down);
    EXPECT_GT(notch, 0);
    EXPECT_EQ(place(Key::Down), 2 * notch);
    // The list scrolls only up and down, and nothing lies to the left of c, so neither the place
    // nor the focus changes.
    EXPECT_EQ(place(Key::Left), 2 * notch);
    EXPECT_EQ(root->Focus()->Name(), "c");
    // The focus first goes from c to a. Only the next Up finds nothing above and scrolls back by
    // one notch.
    EXPECT_EQ(place(Key::Up), 2 * notch);
    EXPECT_EQ(place(Key::Up), notch);
}

TEST_F(KeysTest, TheFocusComesBackWhenWhatCoveredItHasGone) {
    const auto window = Show("window");
    for (const char* next : {"a", "b"}) EXPECT_EQ(FocusAfter(Key::Tab), next);
    const auto ask = [&] {
        const auto question = Show("window");
        EXPECT_EQ(FocusAfter(Key::Tab), "a");
        EXPECT_EQ(root->Focus()->Parent(), question);
        return question;
    };
    const auto close = [&](const Ref<Component>& part) {
        // The focus in the part is ended before the part leaves the stage, and the short wait lets
        // the root catch up.
        root->EndFocusIn(*part);
        part->RemoveFromParent();
        player.Wait(0.1);
    };
    // prize is made second and lies on top, so the two must be closed in the reverse order.
    const auto question = ask(), prize = ask();
    close(prize);
    EXPECT_EQ(root->Focus(), question->Child("a"));
    close(question);
    EXPECT_EQ(root->Focus(), window->Child("b"));
    // The window goes on from b, where it was left, and does not start over at a.
    EXPECT_EQ(FocusAfter(Key::Tab), "c");

    const auto last = ask();
    // Drops what is remembered for the window while another one covers it, so nothing gets the
    // focus back when that one closes.
    root->EndFocusIn(*window);
    close(last);
    EXPECT_FALSE(root->Focus()) << "one begins anew in a window that has opened again";
}

TEST_F(KeysTest, WhoeverStillJumpsWhenHisRaceIsOverTapsNothing) {
    const auto window = Show("window");
    Story story;
    window->Child("b")->OnClick().Add(story.Tells("b"));
    Press(Key::Space);
    window->Child<Button>("b")->SetCallsForFocus(true);
    // Each press comes 0.9 seconds after the one before, and each is ignored, even the last, 2.7
    // seconds after the first. So every press starts the pause anew, and it does not simply run
    // out.
    for (int i = 0; i < 3; ++i) {
        player.Wait(0.9);
        Press(Key::Space);
    }
    EXPECT_EQ(story.Take(), Lines());
    // Return is not held back by the presses of Space.
    Press(Key::Return);
    EXPECT_EQ(story.Take(), Lines{"b"});
    // A pause of 1.1 seconds is long enough, so Space taps again. The limit lies between this and
    // the 0.9 above.
    player.Wait(1.1);
    Press(Key::Space);
    EXPECT_EQ(story.Take(), Lines{"b"});

    // What opens long after a game can be tapped at once.
    window->Child<Button>("b")->SetCallsForFocus(false);
    // No button calls for the focus now, so this press taps nothing. Only the one after the
    // opening is expected in the story.
    Press(Key::Space);
    player.Wait(11);
    window->Child<Button>("b")->SetCallsForFocus(true);
    root->Keys().HearOpening();
    Press(Key::Space);
    EXPECT_EQ(story.Take(), Lines{"b"});
}

TEST_F(KeysTest, NoKeyBringsTheFocusToWhatLetsNoneIn) {
    const auto race = Show("window");
    race->SetLetsFocusIn(false);
    for (const Key key : {Key::Tab, Key::Right, Key::Up, Key::Return}) EXPECT_EQ(FocusAfter(key), "");
    Story story;
    race->Child("close")->OnClick().Add(story.Tells("closed"));
    // Going back needs no focus, so it works even where no focus is let in.
    Press(Key::Escape);
    EXPECT_EQ(story.Take(), Lines{"closed"});
}

// A modal shade blocks all buttons below it.
TEST_F(KeysTest, TheBackKeyTapsTheTopmostButtonThatIsMarkedForIt) {
    Story story;
    const auto lower = Show("window");
    const auto shade = MakeRef<Graph>();
    shade->SetColour({0, 0, 0, 99});
    shade->MakeFullScreen();
    root->AddChild(shade);
    const auto upper = Show("window");
    lower->Child("close")->OnClick().Add(story.Tells("lower"));
    upper->Child("close")->OnClick().Add(story.Tells("upper"));
    Press(Key::Escape);
    EXPECT_EQ(story.Take(), Lines{"upper"});
    // The listeners only tell the story and close nothing, so the test removes the window itself.
    // The shade still covers the lower one, whose button must stay silent.
    upper->RemoveFromParent();
    Press(Key::Escape);
    EXPECT_EQ(story.Take(), Lines());
    shade->RemoveFromParent();
    Press(Key::Escape);
    EXPECT_EQ(story.Take(), Lines{"lower"});
}

TEST_F(KeysTest, TheBackKeyLeadsOnOnlyWhereNothingLeadsBack) {
    Story story;
    const auto window = Show("window");
    const auto next = window->Child<Button>("b");
    next->SetCallsForFocus(true);
    next->SetAnswersBack(true);
    for (const char* const name : {"close", "b"}) window->Child(name)->OnClick().Add(story.Tells(name));
    Press(Key::Escape);
    // Both buttons could answer, but the one marked Back in the source goes first. b gets its turn
    // only when close is hidden.
    EXPECT_EQ(story.Take(), Lines{"close"});
    window->Child("close")->SetVisible(false);
    Press(Key::Escape);
    EXPECT_EQ(story.Take(), Lines{"b"});
}

}  // namespace
}  // namespace Kui
