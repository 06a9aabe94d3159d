#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/types/DateTime.h"

// Converts between the times that the server sends, in seconds since 1970, and the dates that players see, by
// Data::Calendar. Local times are those of this machine.
namespace Kavra::Client::ClientUtils {

std::int64_t GetTimeStamp(const Varnis::DateTime& dt);
std::int64_t GetNowTimeStamp();
// The date and time that Data::Calendar gives for a moment.
Varnis::DateTime GetTimeStamp(std::int64_t dt);

// Days from `start` to `end` by Data::Calendar; negative when `end` is earlier.
std::int32_t GetBetweenDayTimeStamp(std::int64_t start, std::int64_t end);
bool IsSameDayTimeStamp(std::int64_t start, std::int64_t end);

// The texts of all times from `start` to `end`, `interval` minutes apart. With an `interval` of 0 or less,
// only the text of `start`. See DateTime::ToString for the pattern.
std::vector<std::string> GetBetweenDateRange(const Varnis::DateTime& start, const Varnis::DateTime& end,
                                             std::int32_t interval, std::string_view formater);
// FixedStartDateTime goes on to the next minute that is a multiple of `interval`, FixedEndDateTime goes back
// to the last one. Seconds stay. An `interval` of 0 or less changes nothing.
Varnis::DateTime FixedStartDateTime(const Varnis::DateTime& dt, std::int32_t interval);
Varnis::DateTime FixedEndDateTime(const Varnis::DateTime& dt, std::int32_t interval);

bool IsExpired(const Varnis::DateTime& UTCtimeStamp);

// ---- When something begins anew: takes a local time of day, and gives the next such moment in UTC. `now` is
// local.

Varnis::DateTime GetTodayTimeStampUTC(std::int32_t hour, std::int32_t minute,
                                      const Varnis::DateTime& now = Varnis::DateTime::Now());
// Like the function above, but a time that is exactly `now` still counts.
Varnis::DateTime GetTodayTimeStampUTC(std::int32_t hour,
                                      const Varnis::DateTime& now = Varnis::DateTime::Now());
// On the next such day of the week, after today.
Varnis::DateTime GetTimeOfWeekTimeStampUTC(Varnis::DayOfWeek w, std::int32_t hour,
                                           const Varnis::DateTime& now = Varnis::DateTime::Now());
// In a month without this day, its last day counts.
Varnis::DateTime GetDayOfMonthTimeStampUTC(std::int32_t day, std::int32_t hour,
                                           const Varnis::DateTime& now = Varnis::DateTime::Now());
// The last second of the month of `datetime`.
Varnis::DateTime LastDayOfMonth(const Varnis::DateTime& datetime);

// "#FF0010" for 0xFF001080.
std::string HexConverter(std::uint32_t rgba);

}  // namespace Kavra::Client::ClientUtils
