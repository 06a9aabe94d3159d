/*
 * Feeds ShownPlace with moments of a thing that moves along X, and checks when the place it shows
 * glides to the new one and when it jumps there.
 */
#include <gtest/gtest.h>

#include "app/battle/view/ShownPlace.h"

namespace Fight {
namespace {

constexpr float Frame = 1.0f / 60;

ShownPlace::Moment At(int tick, int x, bool isHere = true) {
    return {tick, isHere, {{x, 0, 0}, Lockstep::FixedQuaternion::Identity}};
}

// The thing was expected to stand at 0 in tick 10, and really stands at 2.
TEST(ShownPlaceTest, ACorrectionClosesWithinAQuarterOfASecond) {
    ShownPlace place;
    place.Take(At(10, 0), 1);
    float seen = place.Pass(Frame, 1).Position.X;
    EXPECT_EQ(seen, 0);
    place.NoteTaken(At(10, 2));
    place.NoteBefore(At(10, 2));
    place.Take(At(11, 2), 1);
    for (int i = 0; i < 15; ++i) {
        // Small corrections that follow do not keep the gap open.
        if (i % 2 == 1) place.Take(At(11, 2), 1);
        const float next = place.Pass(Frame, 0.5f).Position.X;
        EXPECT_GT(next, seen);
        // A gap of 2 metres closed evenly in 0.25 s allows 2 * (1/60) / 0.25, about 0.13 metres a
        // picture; 15 pictures make up that quarter.
        EXPECT_LT(next - seen, 2 * Frame / 0.25f + 1e-3f);
        seen = next;
    }
    EXPECT_NEAR(seen, 2, 1e-3f);
    place.Pass(Frame, 1);
    EXPECT_FALSE(place.Moves());
}

TEST(ShownPlaceTest, WhoIsPutSomewhereIsThereAtOnce) {
    ShownPlace place;
    place.Take(At(10, 0), 1);
    place.Pass(Frame, 1);
    place.NoteBefore(At(10, 0));
    place.Take(At(11, 5), 1);
    // The share is 0, so a blend between the ticks would still show 0.
    EXPECT_EQ(place.Pass(Frame, 0).Position.X, 5) << "nobody runs so fast";
    place.NoteBefore(At(11, 5, false));
    // One metre would be short enough to glide, but he was not there in the tick before.
    place.Take(At(12, 6), 1);
    EXPECT_EQ(place.Pass(Frame, 0).Position.X, 6) << "he was gone before";
}

}  // namespace
}  // namespace Fight
