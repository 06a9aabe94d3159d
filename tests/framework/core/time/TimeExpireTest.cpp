/*
 * Drives a countdown with hand-fed milliseconds, then a collection that drops its countdowns as
 * they end, are removed or are cleared.
 */
#include <gtest/gtest.h>

#include "framework/core/time/MultiTimeLine.h"
#include "framework/core/time/TimeExpire.h"

using namespace Varnis;

TEST(TimeExpire, CountsUpToItsTotal) {
    TimeExpire time(1000);
    EXPECT_FALSE(time.Update(250));
    EXPECT_EQ(750, time.ExpireTimeMS());
    EXPECT_EQ(0.25f, time.Amount());
    // 250 + 900 would be 1150, but the passed time stops at the total of 1000.
    EXPECT_TRUE(time.Update(900));
    EXPECT_EQ(1000, time.PassTimeMS());
    EXPECT_TRUE(time.IsEnd());
    EXPECT_TRUE(time.Update(0));
    // With a total of 0 the amount is 1, not the result of a division by zero.
    time.Reset(0);
    EXPECT_EQ(1, time.Amount());
    EXPECT_TRUE(time.Update(0));
    // The longest countdown ends, too. Its time must not overflow.
    time.Reset(INT32_MAX);
    EXPECT_FALSE(time.Update(INT32_MAX - 1));
    EXPECT_TRUE(time.Update(100));
}

TEST(MultiTimeLine, DropsEachCountdownAsItEnds) {
    MultiTimeLine line;
    line.Add(100);
    const auto longest = line.Add(300);
    line.Add(200);
    line.Update(150);
    EXPECT_EQ(2u, line.Times.size());
    EXPECT_EQ(150, longest->PassTimeMS());
    // At 200 ms the last short countdown goes, and the longest stays with 100 left.
    line.Update(50);
    EXPECT_TRUE(line.Enable());
    EXPECT_TRUE(line.Remove(longest));
    EXPECT_TRUE(longest->IsEnd());
    EXPECT_FALSE(line.Remove(longest));
    EXPECT_FALSE(line.Enable());

    const auto cleared = line.Add(50);
    line.Clear();
    EXPECT_TRUE(cleared->IsEnd());
    EXPECT_FALSE(line.Enable());
}
