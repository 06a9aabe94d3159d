#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/types/DateTime.h"

// Times as the server sends them, in seconds since 1970, and as it shows them, by Data::Calendar. Local times
// are those of this machine.
namespace Kavra::Client::ClientUtils {

std::int64_t GetTimeStamp(const Varnis::DateTime& dt);
std::int64_t GetNowTimeStamp();
// What the server's clock shows.
Varnis::DateTime GetTimeStamp(std::int64_t dt);

// By the server's calendar; negative when `end` is earlier.
std::int32_t GetBetweenDayTimeStamp(std::int64_t start, std::int64_t end);
bool IsSameDayTimeStamp(std::int64_t start, std::int64_t end);

// The texts of all times from `start` to `end`, `interval` minutes apart; only of `start` for one of 0 or
// less. See DateTime::ToString for the pattern.
std::vector<std::string> GetBetweenDateRange(const Varnis::DateTime& start, const Varnis::DateTime& end,
                                             std::int32_t interval, std::string_view formater);
// The next, or the last, minute that is a multiple of `interval`; seconds stay. The same time for an interval
// of 0 or less.
Varnis::DateTime FixedStartDateTime(const Varnis::DateTime& dt, std::int32_t interval);
Varnis::DateTime FixedEndDateTime(const Varnis::DateTime& dt, std::int32_t interval);

bool IsExpired(const Varnis::DateTime& UTCtimeStamp);

// ---- When something begins anew: the next such local time, in UTC. `now` is a local time.

Varnis::DateTime GetTodayTimeStampUTC(std::int32_t hour, std::int32_t minute,
                                      const Varnis::DateTime& now = Varnis::DateTime::Now());
// Here a time that is just now still counts.
Varnis::DateTime GetTodayTimeStampUTC(std::int32_t hour,
                                      const Varnis::DateTime& now = Varnis::DateTime::Now());
// On the next such day after today.
Varnis::DateTime GetTimeOfWeekTimeStampUTC(Varnis::DayOfWeek w, std::int32_t hour,
                                           const Varnis::DateTime& now = Varnis::DateTime::Now());
// A month without that day has it on its last one.
Varnis::DateTime GetDayOfMonthTimeStampUTC(std::int32_t day, std::int32_t hour,
                                           const Varnis::DateTime& now = Varnis::DateTime::Now());
// The last second of that month.
Varnis::DateTime LastDayOfMonth(const Varnis::DateTime& datetime);

// "#FF0010" for 0xFF001080.
std::string HexConverter(std::uint32_t rgba);

}  // namespace Kavra::Client::ClientUtils
