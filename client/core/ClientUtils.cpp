/*
 * Converts between seconds since 1970 and dates, and finds the next moment at which something
 * recurs. The recurrence functions share one pattern: they build a candidate from the local date
 * of `now`, move it on by days or to the next month if it has passed, and change to UTC last, so
 * that all steps are taken in local time. Questions about which day a timestamp belongs to go to
 * Calendar.
 */
#include "client/core/ClientUtils.h"

#include <algorithm>

#include "framework/core/util/Format.h"
#include "tables/sheets/Calendar.h"

using namespace Varnis;

namespace Kavra::Client::ClientUtils {

namespace Calendar = Data::Calendar;

namespace {

DateTime Start() {
    return DateTime(1970, 1, 1).WithKind(DateTimeKind::Utc);
}

// Midnight of that date, marked as local for the later change to UTC.
DateTime LocalDay(const DateTime& time) {
    return time.Date().WithKind(DateTimeKind::Local);
}

DateTime InMonth(std::int32_t year, std::int32_t month, std::int32_t day, std::int32_t hour) {
    // Day 31 becomes 30 in April, and day 0 becomes 1. The hour is added as a span, so 24 means
    // midnight of the next day.
    day = std::clamp(day, 1, DateTime::DaysInMonth(year, month));
    return DateTime(year, month, day).WithKind(DateTimeKind::Local) + TimeSpan::FromHours(hour);
}

}  // namespace

std::int64_t GetTimeStamp(const DateTime& dt) {
    // Whole seconds only: the division cuts toward zero, so 1.9 seconds give 1.
    return (dt.ToUniversalTime() - Start()).Ticks() / TimeSpan::TicksPerSecond;
}

std::int64_t GetNowTimeStamp() {
    return GetTimeStamp(DateTime::UtcNow());
}

DateTime GetTimeStamp(std::int64_t dt) {
    return Calendar::Here(Start() + TimeSpan::FromSeconds(dt));
}

std::int32_t GetBetweenDayTimeStamp(std::int64_t start, std::int64_t end) {
    return static_cast<std::int32_t>(Calendar::DayOf(end) - Calendar::DayOf(start));
}

bool IsSameDayTimeStamp(std::int64_t start, std::int64_t end) {
    return GetBetweenDayTimeStamp(start, end) == 0;
}

std::vector<std::string> GetBetweenDateRange(const DateTime& start, const DateTime& end,
                                             std::int32_t interval, std::string_view formater) {
    if (interval <= 0) return {start.ToString(formater)};
    std::vector<std::string> texts;
    // Includes `end` if a step lands on it: 10:00 to 11:00 by 30 gives three texts. A `start`
    // after `end` gives none.
    for (DateTime time = start; time <= end; time += TimeSpan::FromMinutes(interval))
        texts.push_back(time.ToString(formater));
    return texts;
}

DateTime FixedStartDateTime(const DateTime& dt, std::int32_t interval) {
    // With an interval of 5, 10:07:30 goes back to 10:05:30 and then on to 10:10:30, while
    // 10:05:30 is returned as it is. An interval of 0 or less also comes back unchanged, so
    // nothing is added.
    const DateTime fixed = FixedEndDateTime(dt, interval);
    return fixed == dt ? dt : fixed + TimeSpan::FromMinutes(interval);
}

DateTime FixedEndDateTime(const DateTime& dt, std::int32_t interval) {
    return interval > 0 ? dt - TimeSpan::FromMinutes(dt.Minute() % interval) : dt;
}

bool IsExpired(const DateTime& UTCtimeStamp) {
    // The very moment itself does not count as expired yet.
    return DateTime::UtcNow() > UTCtimeStamp;
}

DateTime GetTodayTimeStampUTC(std::int32_t hour, std::int32_t minute, const DateTime& now) {
    // A target equal to `now` has passed, so it moves to tomorrow.
    const DateTime target = LocalDay(now) + TimeSpan::FromMinutes(60 * hour + minute);
    return (target > now ? target : target + TimeSpan::FromDays(1)).ToUniversalTime();
}

DateTime GetTodayTimeStampUTC(std::int32_t hour, const DateTime& now) {
    const DateTime target = LocalDay(now) + TimeSpan::FromHours(hour);
    return (target >= now ? target : target + TimeSpan::FromDays(1)).ToUniversalTime();
}

DateTime GetTimeOfWeekTimeStampUTC(DayOfWeek w, std::int32_t hour, const DateTime& now) {
    // Gives 1 to 7, never 0. The same day gives (0 + 6) % 7 + 1 = 7, and day 1 seen from day 3
    // gives (-2 + 6) % 7 + 1 = 5. Adding 6 keeps the left side of % from being negative.
    const int ahead = (static_cast<int>(w) - static_cast<int>(now.DayOfWeek()) + 6) % 7 + 1;
    return (LocalDay(now) + TimeSpan::FromDays(ahead) + TimeSpan::FromHours(hour)).ToUniversalTime();
}

DateTime GetDayOfMonthTimeStampUTC(std::int32_t day, std::int32_t hour, const DateTime& now) {
    const DateTime target = InMonth(now.Year(), now.Month(), day, hour);
    if (now <= target) return target.ToUniversalTime();
    const bool isDecember = now.Month() == 12;
    // The day is fitted to the new month again: day 31, once passed in January, falls on the last
    // of February. In December the bool adds 1 to the year.
    return InMonth(now.Year() + isDecember, isDecember ? 1 : now.Month() + 1, day, hour).ToUniversalTime();
}

DateTime LastDayOfMonth(const DateTime& datetime) {
    const std::int32_t days = DateTime::DaysInMonth(datetime.Year(), datetime.Month());
    return DateTime(datetime.Year(), datetime.Month(), days, 23, 59, 59).WithKind(datetime.Kind());
}

std::string HexConverter(std::uint32_t rgba) {
    // Drops the lowest byte, the alpha, and pads to six digits: 0x00001080 gives "#000010".
    return Format("#{0:X6}", rgba >> 8);
}

}  // namespace Kavra::Client::ClientUtils
