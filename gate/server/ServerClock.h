#pragma once

#include <asio/io_context.hpp>
#include <asio/steady_timer.hpp>
#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <string_view>

#include "framework/core/types/DateTime.h"

namespace Gate::Server {

using Varnis::DateTime;
using Varnis::TimeSpan;

// The time of the lobby, and timers on the server's thread. It follows the machine's clock by GoOn, or moves
// by Advance alone, so that tests never wait. In between it stands: whatever is done for one request happens
// at one moment, and on one day.
//
// The clock never runs back, so a day that has begun never begins again. When somebody sets back the
// machine's clock, this one goes on from where it is, as fast as before, until the other one has caught up.
class ServerClock {
public:
    using Steady = std::chrono::steady_clock;

    // `standsAt` is in UTC. When it is not zero, the clock stands there, and only Advance moves it.
    ServerClock(asio::io_context& context, DateTime standsAt);

    // Moves the clock forward to this moment, if the clock is earlier. For a server whose last run had got
    // further.
    void BeginNoEarlierThan(DateTime moment);

    // In UTC.
    DateTime Now() const { return now_; }
    // In UTC+8, as the tables tell times.
    DateTime Here() const;
    // Whole seconds since 1970, as records keep moments.
    std::int64_t Seconds() const { return SecondsOf(Now()); }
    static std::int64_t SecondsOf(DateTime moment);
    static DateTime At(std::int64_t seconds);

    // Counts the days since 1970. They begin at midnight in UTC+8, and weeks on Monday.
    std::int64_t Day() const { return DayOf(Seconds()); }
    std::int64_t Week() const { return WeekOf(Seconds()); }
    static std::int64_t DayOf(std::int64_t seconds);
    static std::int64_t WeekOf(std::int64_t seconds);
    // From 1 for Monday to 7 for Sunday, as the tables count.
    std::int32_t Weekday() const;
    // When the day and the week are over, in seconds since 1970.
    std::int64_t EndOfDay() const;
    std::int64_t EndOfWeek() const;
    // Whether it is now between two times of a table, in UTC+8. An empty one is no bound.
    bool IsBetween(std::string_view begin, std::string_view end) const;

    using Timer = std::uint64_t;
    Timer After(TimeSpan delay, std::function<void()> action);
    // Does nothing when the timer has already run.
    void Cancel(Timer timer);
    // Repeats the action as long as the clock exists. Calls that are late by more than a second, as after the
    // machine has slept, are not made up for.
    void Every(TimeSpan interval, std::function<void()> action);

    // Follows the machine's clock, and first does what was due by now, each action at its own time. To be
    // called before anything that comes from outside, so that a request on a new day finds that day begun,
    // also after the machine has slept. Does nothing for a clock that only Advance moves.
    void GoOn() { GoOn(DateTime::UtcNow(), Steady::now()); }
    // The same, with the times of the machine's clocks.
    void GoOn(DateTime machine, Steady::time_point steady);
    // Moves the clock, and does what is due by then, each action at its own time. InvalidOperationException
    // for a clock that goes by itself.
    void Advance(TimeSpan span);

private:
    struct Due {
        Timer timer;
        std::function<void()> action;
    };

    DateTime Follow(DateTime machine, Steady::time_point steady) const;
    void RunUntil(DateTime moment);
    void Wait();

    asio::steady_timer next_;
    const bool isLed_;  // only Advance moves it
    DateTime now_;
    Steady::time_point steady_ = Steady::now();  // the machine's steady clock at that moment
    // The moment up to which RunUntil is working.
    DateTime goal_;
    Timer last_ = 0;
    std::multimap<DateTime, Due> due_;
};

}  // namespace Gate::Server
