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
// It never runs back, so a day that has begun never begins again. When somebody sets back the machine's
// clock, this one goes on from where it is, as fast as before, until the other one has caught up.
class ServerClock {
public:
    using Steady = std::chrono::steady_clock;

    // With a moment in UTC, from which Advance leads it; the zero one is none.
    ServerClock(asio::io_context& context, DateTime standsAt);

    // For a server that was there before: it goes on at that moment, if it would begin earlier.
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
    // Nothing when it has run.
    void Cancel(Timer timer);
    // Again and again, as long as there is this clock. Times that are missed by more than a second, as when
    // the machine has slept, are not made up.
    void Every(TimeSpan interval, std::function<void()> action);

    // Behind each action, for who saves what it changed.
    std::function<void()> OnDone;

    // Before anything that comes from outside: what was due by now is done first, each at its time. So
    // whoever asks for something on a new day finds it begun, also when the machine has slept. Nothing for a
    // clock that moves by Advance.
    void GoOn() { GoOn(DateTime::UtcNow(), Steady::now()); }
    // The same, as the clocks of the machine stand.
    void GoOn(DateTime machine, Steady::time_point steady);
    // Does what is due by then, each at its time.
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
    const bool isLed_;  // by Advance
    DateTime now_;
    Steady::time_point steady_ = Steady::now();  // at that moment
    // Up to which moment things are done right now.
    DateTime goal_;
    Timer last_ = 0;
    std::multimap<DateTime, Due> due_;
};

}  // namespace Gate::Server
