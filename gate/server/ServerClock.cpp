/*
 * Keeps one time for the server and runs timers by it. GoOn, from the machine's clocks, or
 * Advance, by hand, names a moment; RunUntil then moves now_ from one due action to the next until
 * it gets there. Wait sets the asio timer for the earliest entry of due_, and that timer calls
 * GoOn and Wait again. Actions may add or cancel timers, since RunUntil looks at the front of due_
 * afresh each time.
 */
#include "gate/server/ServerClock.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "gate/server/LogFailure.h"
#include "tables/sheets/Calendar.h"

using namespace Varnis;

namespace Gate::Server {

namespace Calendar = Kavra::Data::Calendar;

namespace {

constexpr TimeSpan kMostMadeUp(TimeSpan::TicksPerSecond);
// The timer stands still while the machine sleeps, so it never waits longer before it looks at the clock
// again.
constexpr std::chrono::milliseconds kLongestWait = std::chrono::minutes(1);

const DateTime& Beginning() {
    static const DateTime beginning(1970, 1, 1, 0, 0, 0, 0, DateTimeKind::Utc);
    return beginning;
}

}  // namespace

ServerClock::ServerClock(asio::io_context& context, DateTime standsAt)
    : next_(context),
      isLed_(standsAt.Ticks() != 0),
      now_(isLed_ ? standsAt.WithKind(DateTimeKind::Utc) : DateTime::UtcNow()),
      goal_(now_) {}

void ServerClock::BeginNoEarlierThan(DateTime moment) {
    now_ = goal_ = std::max(now_, moment);
}

std::int64_t ServerClock::SecondsOf(DateTime moment) {
    return (moment - Beginning()).Ticks() / TimeSpan::TicksPerSecond;
}
DateTime ServerClock::At(std::int64_t seconds) {
    return Beginning() + TimeSpan::FromSeconds(seconds);
}
std::int64_t ServerClock::DayOf(std::int64_t seconds) {
    return Calendar::DayOf(seconds);
}
std::int64_t ServerClock::WeekOf(std::int64_t seconds) {
    return Calendar::WeekOf(seconds);
}
DateTime ServerClock::Here() const {
    return Calendar::Here(Now());
}
std::int32_t ServerClock::Weekday() const {
    // On a Wednesday, Day is 2 past the Monday of its week, which gives 3.
    return static_cast<std::int32_t>(Day() - Calendar::MondayOf(Week())) + 1;
}
std::int64_t ServerClock::EndOfDay() const {
    return Calendar::BeginOf(Day() + 1);
}
std::int64_t ServerClock::EndOfWeek() const {
    return Calendar::BeginOf(Calendar::MondayOf(Week() + 1));
}

bool ServerClock::IsBetween(std::string_view begin, std::string_view end) const {
    const DateTime now = Here();
    // Both bounds belong to the range.
    return (begin.empty() || DateTime::Parse(begin) <= now) && (end.empty() || now <= DateTime::Parse(end));
}

ServerClock::Timer ServerClock::After(TimeSpan delay, std::function<void()> action) {
    // Counting starts at 1, so 0 is never the id of a timer. Entries due at the same moment run in
    // the order in which they were added.
    due_.emplace(Now() + delay, Due{++last_, std::move(action)});
    Wait();
    return last_;
}

void ServerClock::Cancel(Timer timer) {
    std::erase_if(due_, [&](const auto& entry) { return entry.second.timer == timer; });
}

void ServerClock::Every(TimeSpan interval, std::function<void()> action) {
    // Above zero only while RunUntil catches up. For an interval of 1 second with 60 seconds still
    // to go, the next call comes once, at goal_, and the one after it follows at the usual
    // interval.
    const TimeSpan behind = goal_ - now_;
    After(behind > kMostMadeUp ? behind : interval, [this, interval, action = std::move(action)] {
        // Comes first, since the action may fail.
        Every(interval, action);
        action();
    });
}

void ServerClock::Advance(TimeSpan span) {
    if (!isLed_) throw InvalidOperationException("This clock goes by itself.");
    RunUntil(now_ + span);
}

void ServerClock::GoOn(DateTime machine, Steady::time_point steady) {
    if (isLed_) return;
    // Has to come before steady_ is replaced, since Follow measures the time that has passed from
    // the old value.
    const DateTime moment = Follow(machine, steady);
    steady_ = steady;
    RunUntil(moment);
}

DateTime ServerClock::Follow(DateTime machine, Steady::time_point steady) const {
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, TimeSpan::TicksPerSecond>>;
    // If the machine's clock was set back an hour and 10 seconds have passed, now_ plus 10 seconds
    // is the later one and wins.
    return std::max(machine, now_ + TimeSpan(std::chrono::duration_cast<Ticks>(steady - steady_).count()));
}

void ServerClock::RunUntil(DateTime moment) {
    goal_ = moment;
    while (!due_.empty() && due_.begin()->first <= moment) {
        // Taken out before it runs, so the action can change due_ freely, and cancelling its own
        // timer does nothing.
        const auto due = due_.extract(due_.begin());
        // An entry added with a negative delay is due before now_, and must not turn the clock
        // back.
        now_ = std::max(now_, due.key());
        try {
            due.mapped().action();
        } catch (...) {
            // The server and its other timers go on.
            LogFailure(std::current_exception());
        }
    }
    now_ = std::max(now_, moment);
}

void ServerClock::Wait() {
    if (isLed_ || due_.empty()) return;
    // The division rounds down, hence the 1 on top: with 2.7 ms left, waiting 2 would wake too
    // early, so it waits 3.
    const std::chrono::milliseconds left(
        (due_.begin()->first - Follow(DateTime::UtcNow(), Steady::now())).Ticks() /
            TimeSpan::TicksPerMillisecond +
        1);
    // Setting a new expiry cancels the wait before it, whose handler then gets an error and
    // returns. So one chain of waits is alive at a time.
    next_.expires_after(std::clamp(left, std::chrono::milliseconds(0), kLongestWait));
    next_.async_wait([this](const asio::error_code& error) {
        if (error) return;
        GoOn();
        Wait();
    });
}

}  // namespace Gate::Server
