/*
 * Checks a timer that calls its listeners once per full interval, with hand-fed times at first and
 * with the system clock in the last test. One update can tick several times and keeps the rest for
 * the next one. Listeners run inside Update, so they see the tick count already raised and may
 * change the timer.
 */
#include <gtest/gtest.h>
#include <thread>
#include <vector>

#include "framework/core/time/TimeInterval.h"
#include "framework/core/util/Clock.h"

using namespace Varnis;

TEST(TimeInterval, TicksOncePerIntervalAndAtTheStart) {
    struct Case {
        const char* what;
        std::int32_t interval;
        bool firstTime;
        std::vector<std::int32_t> updates;
        std::vector<std::int32_t> ticks;  // total number of ticks after each update
        std::int32_t passed;
    };
    // With an interval of 100 and a start tick, 250 ms tick at 0, 100 and 200 and keep 50; 50 more
    // make the fourth tick. An exact end leaves 0 passed, which brings the start tick again.
    const Case cases[] = {
        {"start tick", 100, true, {0}, {1}, 0},
        {"catches up and keeps the rest", 100, true, {250, 50}, {3, 4}, 0},
        {"start tick again after an exact end", 100, true, {100, 100, 99}, {2, 4, 5}, 99},
        {"without start tick", 100, false, {99, 1, 350}, {0, 1, 4}, 50},
        {"stands still", 0, true, {500}, {0}, 0},
        {"stands still below 0", -5, true, {500}, {0}, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        TimeInterval timer(c.interval);
        timer.SetFirstTimeEnable(c.firstTime);
        int calls = 0;
        timer.Handler.Add([&] { EXPECT_EQ(++calls, timer.TotalTickCount()); });
        for (std::size_t i = 0; i < c.updates.size(); ++i) {
            const int before = calls;
            EXPECT_EQ(c.ticks[i] > before, timer.Update(c.updates[i]));
            EXPECT_EQ(c.ticks[i], calls);
        }
        EXPECT_EQ(c.passed, timer.TotalPassTimeMS());
    }
}

TEST(TimeInterval, ListenerMayStopTheTimerWhileItCatchesUp) {
    TimeInterval<std::string> timer("tag", 10);
    timer.SetFirstTimeEnable(false);
    timer.Handler.Add([&] { timer.Reset(0); });
    // The reset to 0 inside a tick must end the loop over the 1000 ms and drop what is left.
    EXPECT_TRUE(timer.Update(1000));
    EXPECT_EQ(0, timer.IntervalTimeMS());
    EXPECT_EQ(0, timer.TotalPassTimeMS());
    EXPECT_EQ("tag", timer.Tag);
}

TEST(SystemTimeInterval, CountsTheTimeSinceTheLastUpdate) {
    const std::int64_t start = CUtils::TickTimeMS();
    SystemTimeInterval<int> timer(7, 100000);
    timer.SetFirstTimeEnable(false);
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_FALSE(timer.Update());
    EXPECT_FALSE(timer.Update());
    EXPECT_LE(20, timer.TotalPassTimeMS());
    // The start was read before the timer was made, so counting the same 20 ms twice would exceed
    // this bound.
    EXPECT_GE(CUtils::TickTimeMS() - start, timer.TotalPassTimeMS());
}
