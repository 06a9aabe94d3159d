/*
 * Checks when tweens report values and their end, how they are stopped, and the shapes of the
 * easing curves. Start begins a linear tween from 0 to 10 that records its values and tells "end",
 * and the tests drive it with explicit steps of game time and real time. Targets decide which
 * tweens end together.
 */
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

class TweensTest : public UiTest {
protected:
    Tweens& tweens = root->Tweens();
    std::vector<float> values;
    Story story;
    Tween& Start(double seconds) {
        return tweens.Start(0.0f, 10.0f, seconds)
            .SetEase(Ease::Linear)
            .OnStep([this](float value) { values.push_back(value); })
            .OnEnd(story.Tells("end"));
    }
};

TEST_F(TweensTest, EndsExactlyAndThenTells) {
    Start(1).SetDelay(0.5);
    for (int i = 0; i < 8; ++i) root->Step(0.25, 0.25);
    // Nothing is reported during the delay. The step that completes it gives 0, the next four give
    // a quarter more each, and the last two of the eight steps add nothing.
    EXPECT_EQ(values, (std::vector<float>{0, 2.5f, 5, 7.5f, 10}));
    EXPECT_EQ(story.Take(), Lines{"end"});
    Start(0);
    root->Step(0, 0);
    EXPECT_EQ(values.back(), 10);
    EXPECT_EQ(story.Take(), Lines{"end"});
}

TEST_F(TweensTest, GiveAsManyNumbersAsOneTakes) {
    const auto start = [&]() -> Tween& { return tweens.Start(Vector3(), Vector3(1, 2, 3), 0); };
    Vector2 flat;
    Vector3 whole;
    // The callback's parameter decides how many numbers it gets, so the third is dropped here.
    start().OnStep([&](const Vector2& place) { flat = place; });
    start().OnStep([&](const Vector3& place) { whole = place; });
    root->Step(0, 0);
    EXPECT_EQ(flat, Vector2(1, 2));
    EXPECT_EQ(whole, Vector3(1, 2, 3));
}

TEST_F(TweensTest, OnlyThoseWithATargetEndWithIt) {
    const auto window = MakeRef<Component>();
    const std::weak_ptr<Node> left = window.Shared();
    // Both callbacks hold a reference to the window, but only the second tween has it as its
    // target.
    tweens.Call(1, [&, window] { story.Tells("restart")(); });
    tweens.Call(1, [&, window] { story.Tells("fade")(); }).SetTarget(window);
    window->Dispose();
    root->Step(2, 2);
    EXPECT_EQ(story.Take(), Lines{"restart"});
    // Only the local variable still holds the window: the callback that ran and the one that was
    // dropped have both released theirs.
    EXPECT_EQ(left.use_count(), 1);
}

TEST_F(TweensTest, StopsWithAndWithoutItsEnd) {
    int target = 0;
    Start(1).SetTarget(&target);
    // Without the second argument, neither the last value nor the end is reported.
    tweens.StopAll(&target);
    root->Step(2, 2);
    EXPECT_TRUE(values.empty());
    Start(1).SetTarget(&target);
    tweens.StopAll(&target, true);
    EXPECT_EQ(values, std::vector<float>{10});
    EXPECT_EQ(story.Take(), Lines{"end"});
    // Tweens in real time go on while the game is paused.
    Start(1).SetRealTime();
    Start(1);
    // No game time passes, so only the tween in real time ends.
    root->Step(0, 1);
    EXPECT_EQ(story.Take(), Lines{"end"});
}

TEST_F(TweensTest, MayEndThemselvesFromTheirOwnCallbacks) {
    const Ref<Tween> tween = tweens.Hold(Start(1));
    // Stop(true) calls this function again with 10 and then tells the end, before the outer call
    // goes on to "x". The outer call still reads the word afterwards, so the function must outlive
    // the stop. The word is long enough to need memory of its own, which makes a function
    // destroyed too early show up.
    tween->OnStep([&, word = std::string(100, 'x')](float value) {
        tween->Stop(true);
        story.Tells(value == 10 ? "last" : word.substr(0, 1))();
    });
    root->Step(0.5, 0.5);
    EXPECT_EQ(story.Take(), (Lines{"last", "end", "x"}));
    root->Step(0.5, 0.5);
    EXPECT_EQ(story.Take(), Lines{});
    // A duration of NaN ends at once.
    Start(std::nan(""));
    root->Step(0, 0);
    EXPECT_EQ(values, std::vector<float>{10});
}

TEST(EaseTest, EachGoesFromItsStartToItsEnd) {
    for (int i = 0; i < static_cast<int>(Ease::Count); ++i) {
        const auto ease = static_cast<Ease>(i);
        float last = Shape(ease, 0), highest = 0;
        EXPECT_EQ(last, 0) << i;
        for (int step = 1; step <= 100; ++step) {
            const float value = Shape(ease, static_cast<float>(step) / 100);
            // The curves have no jumps. Only Overshoot goes too far and comes back.
            EXPECT_LT(std::abs(value - last), 0.15f) << i;
            if (ease != Ease::Overshoot) EXPECT_GE(value, last) << i;
            last = value;
            highest = std::max(highest, value);
        }
        EXPECT_EQ(last, 1) << i;
        EXPECT_EQ(highest > 1.05f, ease == Ease::Overshoot) << i;
    }
    EXPECT_FLOAT_EQ(Shape(Ease::CubicIn, 0.5f), 0.125f);
    EXPECT_FLOAT_EQ(Shape(Ease::CubicOut, 0.5f), 0.875f);
    // 1 - sqrt(1 - 0.36) = 0.2.
    EXPECT_NEAR(Shape(Ease::CircularIn, 0.6f), 0.2f, 1e-6);
    // The first half is 2^(20 * t - 10) / 2, which gives 2^-5 / 2 = 1/64 here.
    EXPECT_FLOAT_EQ(Shape(Ease::ExponentialInOut, 0.25f), 0.015625f);
}

}  // namespace
}  // namespace Kui
