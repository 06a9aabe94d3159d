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
    EXPECT_EQ(values, (std::vector<float>{0, 2.5f, 5, 7.5f, 10}));
    EXPECT_EQ(story.Take(), Lines{"end"});
    Start(0);
    root->Step(0, 0);
    EXPECT_EQ(values.back(), 10);
    EXPECT_EQ(story.Take(), Lines{"end"});
}

TEST_F(TweensTest, OnlyThoseWithATargetEndWithIt) {
    const auto window = MakeRef<Component>();
    const std::weak_ptr<Node> left = window.Shared();
    tweens.Call(1, [&, window] { story.Tells("restart")(); });
    tweens.Call(1, [&, window] { story.Tells("fade")(); }).SetTarget(window);
    window->Dispose();
    root->Step(2, 2);
    EXPECT_EQ(story.Take(), Lines{"restart"});
    EXPECT_EQ(left.use_count(), 1);
}

TEST_F(TweensTest, StopsWithAndWithoutItsEnd) {
    int target = 0;
    Start(1).SetTarget(&target);
    tweens.StopAll(&target);
    root->Step(2, 2);
    EXPECT_TRUE(values.empty());
    Start(1).SetTarget(&target);
    tweens.StopAll(&target, true);
    EXPECT_EQ(values, std::vector<float>{10});
    EXPECT_EQ(story.Take(), Lines{"end"});
    // The game may stand still.
    Start(1).SetRealTime();
    Start(1);
    root->Step(0, 1);
    EXPECT_EQ(story.Take(), Lines{"end"});
}

}  // namespace
}  // namespace Kui
