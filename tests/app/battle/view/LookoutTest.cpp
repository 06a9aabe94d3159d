/*
 * Feeds Lookout with the heights of runners who jump, fall or are thrown, and checks the height
 * and pitch it answers with. Begin sets the height and levels the view, and each Pass moves it on
 * by one frame. The runner's path comes from a formula, so a test can choose its frames freely.
 */
#include <algorithm>
#include <gtest/gtest.h>

#include "app/battle/view/Lookout.h"

namespace Fight {
namespace {

constexpr float Gravity = 25, Frame = 1.0f / 60;

// The height of a runner who jumps, or has come down on ground.
float HeightAt(float time, float speed, float ground) {
    // At speed 9 and 0.36 s this is 3.24 - 1.62 = 1.62, the top of the jump. Later the ground
    // holds him.
    return std::max(speed * time - Gravity / 2 * time * time, ground);
}

TEST(LookoutTest, LeavesHalfOfAJumpToTheRunnerHoweverUnevenlyFramesCome) {
    const auto jump = [](std::initializer_list<float> frames) {
        Lookout lookout;
        lookout.Begin(0);
        float time = 0;
        for (const float seconds : frames) {
            time += seconds;
            lookout.Pass({.Runner = HeightAt(time, 9, 0), .Ground = 0.0f, .Least = {}}, seconds);
        }
        return lookout.Height();
    };
    // At the top of the jump, 1.62 m up.
    const float even = jump({0.06f, 0.06f, 0.06f, 0.06f, 0.06f, 0.06f});
    EXPECT_GT(even, 0.4f);
    // Half of 1.62.
    EXPECT_LT(even, 0.81f);
    // These uneven frames add up to 0.36 s, too, so only the way they are divided differs.
    EXPECT_NEAR(jump({0.01f, 0.02f, 0.05f, 0.1f, 0.02f, 0.08f, 0.03f, 0.05f}), even, 0.02f);
}

TEST(LookoutTest, StaysAtTheEdgeAndLooksAfterWhoeverFallsIntoTheWater) {
    Lookout lookout;
    lookout.Begin(10);
    for (float time = 0; time < 1.5f; time += Frame) {
        // An empty ground means that nothing is below him. After 1.5 s he is about 28 m down, and
        // the height must not follow; only the pitch does.
        lookout.Pass({.Runner = 10 + HeightAt(time, 0, -30), .Ground = {}, .Least = {}}, Frame);
        EXPECT_NEAR(lookout.Height(), 10, 0.01f) << time;
    }
    EXPECT_GT(lookout.Pitch(), 40);
    // The view stays down after the splash, too.
    const float pitch = lookout.Pitch();
    // One second without a runner to look at.
    for (int i = 0; i < 60; ++i) lookout.Pass(Frame);
    EXPECT_NEAR(lookout.Pitch(), pitch, 10);
    lookout.Begin(10);
    EXPECT_EQ(lookout.Pitch(), 0);
}

TEST(LookoutTest, ComesDownToALowerCloudOnceItIsPastTheEdge) {
    Lookout lookout;
    lookout.Begin(12);
    // The view may not sink below 11 for 1.2 s. He lands after about 0.98 s, so it is held up for
    // a while although he already stands on the cloud.
    constexpr float least = 11, past = 1.2f;
    float last = 12;
    for (float time = 0; time < 4; time += Frame) {
        Lookout::Sight sight{.Runner = 12 + HeightAt(time, 0, -12), .Ground = 0.0f, .Least = {}};
        if (time < past) sight.Least = least;
        lookout.Pass(sight, Frame);
        if (time < past) EXPECT_GE(lookout.Height(), least - 0.01f) << time;
        // The view neither dives nor turns back.
        EXPECT_LE(lookout.Height(), last + 0.01f) << time;
        // At most 9 m per second downwards, which is 0.15 m in a frame.
        EXPECT_LT(last - lookout.Height(), 9 * Frame) << time;
        last = lookout.Height();
    }
    EXPECT_NEAR(lookout.Height(), 0, 0.01f);
    EXPECT_NEAR(lookout.Pitch(), 0, 0.5f);
}

TEST(LookoutTest, StaysWithWhomATrampolineThrowsUp) {
    Lookout lookout;
    lookout.Begin(0);
    for (float time = 0; time < 1.4f; time += Frame) {
        // At speed 16 he rises to 5.12 m after 0.64 s, so a view that stayed on the ground would
        // lose him.
        const float runner = HeightAt(time, 16, 0);
        lookout.Pass({.Runner = runner, .Ground = 0.0f, .Least = {}}, Frame);
        EXPECT_LT(std::abs(runner - lookout.Height()), 2.7f) << time;
    }
}

}  // namespace
}  // namespace Fight
