/*
 * Turns calendar dates into counted ticks and back, and moves a time between the local clock and
 * UTC. TicksOf and CalendarOf bridge the tick count, which starts at year 1, and std::chrono,
 * which starts at 1970. Constructors check the range, so results built from ticks pass through the
 * same test. Zone offsets come from the system for a UTC moment; a local time needs the search in
 * ZoneOffsetOfLocal first. ToBinary and FromBinary pack ticks and kind into one integer and rely
 * on the same offsets.
 */
#include "framework/core/types/DateTime.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <limits>

#include "framework/core/base/Exceptions.h"

namespace Varnis {

namespace {

using std::chrono::days;
using std::chrono::sys_days;
using std::chrono::year_month_day;

constexpr std::int64_t kDaysFromYear1To1970 = 719'162;
constexpr std::int64_t kTicksFromYear1To1970 = kDaysFromYear1To1970 * TimeSpan::TicksPerDay;

// MaxTicks is below 2^62, so bits 62 and 63 are free to carry the kind. The local mark is the sign
// bit, which is why FromBinary can test for it with data >= 0.
constexpr std::int64_t kUtcMark = std::int64_t{1} << 62;
constexpr std::int64_t kLocalMark = std::numeric_limits<std::int64_t>::min();

// Needs ticks of at least 0, as the division cuts toward zero. Tick 0 gives day -719162 of
// std::chrono, which is 0001-01-01.
year_month_day CalendarOf(std::int64_t ticks) {
    return sys_days(days(ticks / TimeSpan::TicksPerDay - kDaysFromYear1To1970));
}

std::int64_t TicksOf(std::int32_t year, std::int32_t month, std::int32_t day) {
    // Building an impossible date does not throw; ok() finds it afterwards. 2023-2-29 is refused,
    // 2024-2-29 passes.
    const year_month_day date = std::chrono::year(year) / month / day;
    // The calendar of std::chrono also has years outside 1 to 9999.
    if (year < 1 || year > 9999 || month < 1 || month > 12 || day < 1 || !date.ok()) {
        throw ArgumentException("There is no such date.");
    }
    return (sys_days(date).time_since_epoch().count() + kDaysFromYear1To1970) * TimeSpan::TicksPerDay;
}

// How many ticks the local clock is ahead of UTC, at a moment given in UTC.
std::int64_t ZoneOffsetAt(std::int64_t utcTicks) {
    const std::time_t seconds = (utcTicks - kTicksFromYear1To1970) / TimeSpan::TicksPerSecond;
    std::tm local{};
    // tm_gmtoff holds seconds east of UTC with daylight saving included, so a clock one hour ahead
    // gives 3600.
    localtime_r(&seconds, &local);
    return local.tm_gmtoff * TimeSpan::TicksPerSecond;
}

// The same offset, at a moment given by the local clock. In an hour that this clock shows twice or leaves
// out, the smaller offset counts, which is standard time.
std::int64_t ZoneOffsetOfLocal(std::int64_t localTicks) {
    // A day is longer than a zone offset, so these two probes lie on either side of a nearby clock
    // change.
    const std::int64_t before = ZoneOffsetAt(localTicks - TimeSpan::TicksPerDay);
    const std::int64_t after = ZoneOffsetAt(localTicks + TimeSpan::TicksPerDay);
    const std::int64_t smaller = std::min(before, after);
    const std::int64_t larger = std::max(before, after);
    // An offset is right if UTC, computed with it, has that same offset. With +1 h in winter and
    // +2 h in summer and a change at 01:00 UTC, the skipped 02:30 fails both tests and the
    // repeated 02:30 passes the first, so both get +1 h.
    const bool isSmaller = ZoneOffsetAt(localTicks - smaller) == smaller;
    return !isSmaller && ZoneOffsetAt(localTicks - larger) == larger ? larger : smaller;
}

// A zone shift near either end of the range would make the constructor throw; this stops at the
// first or last tick instead.
std::int64_t Clamped(std::int64_t ticks) {
    return std::clamp<std::int64_t>(ticks, 0, DateTime::MaxTicks);
}

}  // namespace

DateTime::DateTime(std::int64_t ticks, DateTimeKind kind) : ticks_(ticks), kind_(kind) {
    if (ticks < 0 || ticks > MaxTicks) {
        throw ArgumentException("The time lies outside of the years 1 to 9999.");
    }
}

DateTime::DateTime(std::int32_t year, std::int32_t month, std::int32_t day, std::int32_t hour,
                   std::int32_t minute, std::int32_t second, std::int32_t millisecond, DateTimeKind kind)
    : kind_(kind) {
    const auto isWithin = [](std::int32_t part, std::int32_t end) { return part >= 0 && part < end; };
    if (!isWithin(hour, 24) || !isWithin(minute, 60) || !isWithin(second, 60) ||
        !isWithin(millisecond, 1000)) {
        throw ArgumentException("There is no such time of day.");
    }
    // The checked parts add up to less than a day, so even 9999-12-31 stays within MaxTicks.
    ticks_ = TicksOf(year, month, day) + hour * TimeSpan::TicksPerHour + minute * TimeSpan::TicksPerMinute +
             second * TimeSpan::TicksPerSecond + millisecond * TimeSpan::TicksPerMillisecond;
}

DateTime DateTime::Now() {
    return UtcNow().ToLocalTime();
}

DateTime DateTime::UtcNow() {
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, TimeSpan::TicksPerSecond>>;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    // The system clock counts from 1970 in UTC, so the years before it are added.
    return DateTime(std::chrono::duration_cast<Ticks>(now).count() + kTicksFromYear1To1970,
                    DateTimeKind::Utc);
}

std::int32_t DateTime::DaysInMonth(std::int32_t year, std::int32_t month) {
    // Called for its exception alone: a bad year or month stops here, before the calendar is
    // asked.
    TicksOf(year, month, 1);
    const std::chrono::year_month_day_last last = std::chrono::year(year) / month / std::chrono::last;
    return static_cast<std::int32_t>(static_cast<unsigned>(last.day()));
}

std::int32_t DateTime::Year() const noexcept {
    return static_cast<int>(CalendarOf(ticks_).year());
}

std::int32_t DateTime::Month() const noexcept {
    return static_cast<std::int32_t>(static_cast<unsigned>(CalendarOf(ticks_).month()));
}

std::int32_t DateTime::Day() const noexcept {
    return static_cast<std::int32_t>(static_cast<unsigned>(CalendarOf(ticks_).day()));
}

// Day 0 gives 1, Monday; day 6 gives 7 % 7 = 0, Sunday, the first value of the enumeration.
Varnis::DayOfWeek DateTime::DayOfWeek() const noexcept {
    // 0001-01-01 was a Monday.
    return static_cast<Varnis::DayOfWeek>((ticks_ / TimeSpan::TicksPerDay + 1) % 7);
}

std::int32_t DateTime::DayOfYear() const noexcept {
    // The two kinds may differ, which does no harm because the subtraction looks at ticks alone.
    // 31 December of a leap year gives 365 + 1.
    return (Date() - DateTime(Year(), 1, 1)).Days() + 1;
}

DateTime DateTime::Date() const noexcept {
    // The result lies between 0 and ticks_, so the constructor cannot throw out of this noexcept
    // method.
    return DateTime(ticks_ - ticks_ % TimeSpan::TicksPerDay, kind_);
}

DateTime DateTime::ToUniversalTime() const {
    if (kind_ == DateTimeKind::Utc) return *this;
    // These ticks are read from a local clock, hence the search by local time; ToLocalTime starts
    // from UTC and can ask directly.
    return DateTime(Clamped(ticks_ - ZoneOffsetOfLocal(ticks_)), DateTimeKind::Utc);
}

DateTime DateTime::ToLocalTime() const {
    if (kind_ == DateTimeKind::Local) return *this;
    return DateTime(Clamped(ticks_ + ZoneOffsetAt(ticks_)), DateTimeKind::Local);
}

DateTime DateTime::WithKind(DateTimeKind kind) const noexcept {
    return DateTime(ticks_, kind);
}

// Local times are not clamped here as in ToUniversalTime, so the first hours of year 1 keep their
// exact value.
std::int64_t DateTime::ToBinary() const {
    if (kind_ == DateTimeKind::Unspecified) return ticks_;
    if (kind_ == DateTimeKind::Utc) return ticks_ | kUtcMark;
    // A moment before the year 1 in UTC wraps to the top of the 62 bits.
    return ((ticks_ - ZoneOffsetOfLocal(ticks_)) & (kUtcMark - 1)) | kLocalMark;
}

DateTime DateTime::FromBinary(std::int64_t data) {
    std::int64_t ticks = data & (kUtcMark - 1);
    if (data >= 0)
        return DateTime(ticks, (data & kUtcMark) != 0 ? DateTimeKind::Utc : DateTimeKind::Unspecified);
    // Undoes the wrap of ToBinary. One hour before year 1 was stored as 2^62 less an hour; real
    // ticks end far below this limit, so the two cannot be confused.
    if (ticks > kUtcMark - TimeSpan::TicksPerDay) ticks -= kUtcMark;
    ticks += ZoneOffsetAt(ticks);
    // On the first day of the year 1, when the writer's clock was further ahead of UTC than ours.
    if (ticks < 0) ticks += TimeSpan::TicksPerDay;
    return DateTime(ticks, DateTimeKind::Local);
}

// Keeps the kind. A result outside the range raises ArgumentException, also through += and -=.
DateTime DateTime::operator+(TimeSpan span) const {
    return DateTime(ticks_ + span.Ticks(), kind_);
}

DateTime DateTime::operator-(TimeSpan span) const {
    return DateTime(ticks_ - span.Ticks(), kind_);
}

}  // namespace Varnis
