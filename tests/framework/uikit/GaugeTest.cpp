/*
 * Checks how progress bars and sliders turn a value into lengths and places, and how touches and
 * keys turn back into a value. The page gives both gauges a range and a start value, and the tests
 * compare the resulting geometry with plain arithmetic on them.
 */
#include "framework/uikit/nodes/Slider.h"
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

constexpr const char* Bar = R"(Kind: progress
Size: 200 40
Children:
  bar: graph
    Size: 200 20
    Colour: Leaf
    Keep: left right
)";
constexpr const char* Volume = R"(Kind: slider
Size: 240 40
Children:
  bar: graph
    At: 20 10
    Size: 200 20
    Colour: Sky
  grip: graph
    At: 0 0
    Size: 40 40
    Colour: Cream
)";
constexpr const char* Page = R"(Size: 600 400
Children:
  level: progress
    Item: bar
    Range: 0 10
    Value: 5
    Size: 400 40
  volume: slider
    Item: volume
    At: 0 100
    Range: 0 1
    Value: 0.25
)";

class GaugeTest : public UiTest {
protected:
    void SetUp() override { Load({{"bar.txt", Bar}, {"volume.txt", Volume}, {"page.txt", Page}}); }
};

TEST_F(GaugeTest, ABarIsAsLongAsItsShare) {
    const auto level = Show("page")->Child<ProgressBar>("level");
    const auto length = [&] { return level->Child("bar")->Size().X; };
    // The page widens the gauge from 200 to 400, and the bar grows with it. The share is 5 of 10,
    // so the length is 200.
    EXPECT_EQ(length(), 200);
    level->SetValue(7.5);
    EXPECT_EQ(length(), 300);
    level->SetSize({200, 40});
    EXPECT_EQ(length(), 150);
    // A bar is never shorter than its round ends. At 0 it is hidden.
    level->SetValue(0.1);
    // A share of 0.01 would be 2 wide, but the bar keeps at least its height of 20.
    EXPECT_EQ(length(), 20);
    level->SetValue(0);
    EXPECT_FALSE(level->Child("bar")->IsVisible());
    // The value may be set before its maximum.
    level->SetValue(30);
    // The bar stops at its full 200, yet the value stays 30. With the maximum at 60, half of 200
    // is shown.
    EXPECT_EQ(length(), 200);
    level->SetMaximum(60);
    EXPECT_EQ(level->Value(), 30);
    EXPECT_EQ(length(), 100);
    // An empty range counts as full, and there is no division by its length of 0.
    level->SetRange(1, 1);
    EXPECT_EQ(length(), 200);
}

TEST_F(GaugeTest, AFingerSetsAValueInItsRange) {
    const auto volume = Show("page")->Child<Slider>("volume");
    const auto grip = volume->Child("grip");
    // The track starts at 20 and is 200 long. A quarter of it ends at 70, and the grip of 40 is
    // centred there, so it begins at 50.
    EXPECT_EQ(grip->Position(), Vector2(50, 0));
    Story story;
    volume->On(Events::Changed).Add(story.Tells("changed"));
    // Setting the value in code does not raise Changed; only the player's input does.
    volume->SetValue(0.5);
    EXPECT_EQ(story.Take(), Lines{});
    player.TapAt({170, 120});
    // The finger is 150 into the track of 200, hence 0.75.
    EXPECT_NEAR(volume->Value(), 0.75, 1e-6);
    EXPECT_EQ(story.Take(), Lines{"changed"});
    player.DragAt({170, 120}, {900, 300});
    // The drag ends far beyond the track, so the value stops at the maximum.
    EXPECT_EQ(volume->Value(), 1);
    EXPECT_EQ(grip->Position(), Vector2(200, 0));
    EXPECT_FALSE(story.Take().empty());
}

TEST_F(GaugeTest, ArrowKeysSetAValueToo) {
    const auto volume = Show("page")->Child<Slider>("volume");
    const auto press = [&](::Window::Key key) { root->Hear(::Window::KeyChange{key, true}); };
    press(::Window::Key::Tab);
    press(::Window::Key::Right);
    // One key press moves the value by 0.05, a twentieth of the range.
    EXPECT_NEAR(volume->Value(), 0.3, 1e-6);
    // Nine steps would lead from 0.3 to below 0. The value stops at 0, and the slider keeps the
    // focus although it cannot go further.
    for (int i = 0; i < 9; ++i) press(::Window::Key::Left);
    EXPECT_EQ(volume->Value(), 0);
    EXPECT_EQ(root->Focus(), volume);
}

TEST_F(GaugeTest, AKeyThatPressesASliderLeavesItsValue) {
    const auto volume = Show("page")->Child<Slider>("volume");
    player.Strike(::Window::Key::Tab);
    // A finger's tap sets the value at its place, but a tap made by a key must not move it.
    for (const ::Window::Key key : {::Window::Key::Return, ::Window::Key::Space}) player.Strike(key);
    EXPECT_EQ(root->Focus(), volume);
    EXPECT_EQ(volume->Value(), 0.25);
}

}  // namespace
}  // namespace Kui
