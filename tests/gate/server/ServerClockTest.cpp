/*
 * Checks the clock that the server's timers run on, mostly by moving it by hand: Advance carries
 * it forward by a span, and GoOn takes a wall time together with a steady time. One test lets the
 * io_context run instead and compares the clock with the machine. Timers leave their traces in a
 * local string or counter, which the test reads after each move. The last test covers where days
 * and weeks begin.
 */
#include <gtest/gtest.h>
#include <string>

#include "framework/core/base/Exceptions.h"
#include "gate/server/ServerClock.h"

using namespace Varnis;

namespace Gate::Server {
namespace {

TEST(ServerClock, DoesWhatIsDueAtItsTime) {
    asio::io_context context;
    ServerClock clock(context, DateTime(2024, 5, 15));
    const std::int64_t begin = clock.Seconds();
    std::string done;
    // Notes the clock's own time while the timer rings, so "a10" also proves that the clock stood
    // at 10 then and had not yet jumped to the end of the Advance.
    const auto after = [&](std::int32_t seconds, const char* name, auto then) {
        return clock.After(TimeSpan::FromSeconds(seconds), [&, name, then] {
            done += name + std::to_string(clock.Seconds() - begin) + " ";
            then();
        });
    };
    after(30, "c", [] {});
    // The second timer is set while the first rings. It is due at 10 + 10 = 20, still within the
    // same Advance of 29 seconds.
    after(10, "a", [&] { after(10, "b", [] {}); });
    clock.Cancel(after(15, "never", [] {}));
    clock.Advance(TimeSpan::FromSeconds(29));
    EXPECT_EQ(done, "a10 b20 ");
    clock.Advance(TimeSpan::FromSeconds(1));
    EXPECT_EQ(done, "a10 b20 c30 ");
}

TEST(ServerClock, GoesOnBehindASleepWithoutMakingItUp) {
    asio::io_context context;
    ServerClock clock(context, DateTime(2024, 5, 15));
    int ticks = 0;
    clock.Every(TimeSpan::FromMilliseconds(50), [&] {
        ++ticks;
        // The exception must stop neither Advance nor the repetition: 500 ms still hold ten rings.
        throw Exception("does not end it");
    });
    clock.Advance(TimeSpan::FromMilliseconds(500));
    EXPECT_EQ(ticks, 10);
    // Eight hours hold 576000 spans of 50 ms, of which at most two may still ring.
    clock.Advance(TimeSpan::FromHours(8));
    EXPECT_LE(ticks, 12);
    ticks = 0;
    clock.Advance(TimeSpan::FromMilliseconds(50));
    EXPECT_EQ(ticks, 1);
}

TEST(ServerClock, GoesWithTheMachine) {
    using Steady = ServerClock::Steady;
    const TimeSpan tolerance = TimeSpan::FromMilliseconds(5);
    const auto since = [](Steady::time_point moment) {
        return TimeSpan::FromSeconds(std::chrono::duration<double>(Steady::now() - moment).count());
    };
    asio::io_context context;
    const auto before = Steady::now();
    ServerClock clock(context, DateTime());
    const auto after = Steady::now();
    const DateTime begin = clock.Now();
    std::string done;
    clock.After(TimeSpan::FromMilliseconds(50), [&] { done += "b"; });
    clock.After(TimeSpan::FromMilliseconds(1), [&] { done += "a"; });
    context.run();
    EXPECT_EQ(done, "ab");
    // The clock was built between the two moments, so its age lies between the spans since them.
    // The lower bound is taken before GoOn brings the clock up to date.
    const TimeSpan least = since(after);
    clock.GoOn();
    EXPECT_GE(clock.Now() - begin, least - tolerance);
    EXPECT_LE(clock.Now() - begin, since(before) + tolerance);
}

// Somebody may set the machine's clock, or a time server may correct it.
TEST(ServerClock, NeverRunsBack) {
    using namespace std::chrono_literals;
    asio::io_context context;
    ServerClock clock(context, DateTime());
    const auto steady = ServerClock::Steady::now();
    // Later than the time the clock was built at, so the first GoOn is a step forward.
    const DateTime begin = DateTime::UtcNow() + TimeSpan::FromHours(1);
    const auto seconds = [&] { return clock.Seconds() - ServerClock::SecondsOf(begin); };
    clock.GoOn(begin, steady);
    int rings = 0;
    clock.After(TimeSpan::FromSeconds(10), [&] { ++rings; });
    // After a jump of one day back, the clock and its timers go on as before.
    const DateTime back = begin - TimeSpan::FromDays(1);
    for (int second = 1; second <= 20; ++second) {
        // The wall time is a day behind here, so only the steady time can carry the clock on.
        clock.GoOn(back + TimeSpan::FromSeconds(second), steady + second * 1s);
        EXPECT_EQ(seconds(), second);
        EXPECT_EQ(rings, second >= 10);
    }
    // After the machine's clock is right again, both agree.
    clock.GoOn(begin + TimeSpan::FromSeconds(30), steady + 21s);
    // The steady time alone would give 21; the wall time is ahead again and wins.
    EXPECT_EQ(seconds(), 30);
}

TEST(ServerClock, DaysBeginInTheEast) {
    const auto at = [](std::int32_t day, std::int32_t hour) {
        return ServerClock::SecondsOf(DateTime(2024, 5, day, hour));
    };
    // Days begin at 16:00 UTC, so Monday, the 13th, begins on Sunday.
    EXPECT_EQ(ServerClock::DayOf(at(12, 15)) + 1, ServerClock::DayOf(at(12, 16)));
    EXPECT_EQ(ServerClock::WeekOf(at(12, 15)) + 1, ServerClock::WeekOf(at(12, 16)));
    EXPECT_EQ(ServerClock::WeekOf(at(12, 16)), ServerClock::WeekOf(at(19, 15)));
    asio::io_context context;
    // 4:00 UTC on Wednesday lies in the day that ends at 16:00 UTC on the same date.
    const ServerClock clock(context, DateTime(2024, 5, 15, 4));
    EXPECT_EQ(clock.EndOfDay(), at(15, 16));
    EXPECT_EQ(clock.EndOfWeek(), at(19, 16));
}

}  // namespace
}  // namespace Gate::Server
