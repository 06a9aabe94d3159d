#pragma once

#include <cstdint>

#include "framework/core/types/DateTime.h"

// The days and weeks of the game, the same on the server and in windows. Days are counted since 1970 and
// begin at midnight in UTC+8, weeks on Monday. Moments are seconds since 1970.
namespace Kavra::Data::Calendar {

std::int64_t DayOf(std::int64_t moment);
std::int64_t WeekOf(std::int64_t moment);
// BeginOf gives the moment when a day begins, MondayOf the day on which a week begins.
std::int64_t BeginOf(std::int64_t day);
std::int64_t MondayOf(std::int64_t week);
// Today, by the clock of this machine.
std::int64_t Today();
// Converts a moment from UTC to UTC+8, in which the tables tell times.
Varnis::DateTime Here(const Varnis::DateTime& moment = Varnis::DateTime::UtcNow());
Varnis::DateTime DateOf(std::int64_t day);

// The day on which the round begins that contains `day`. Rounds are `length` days long and follow each other
// from the day `first` on.
std::int64_t RoundOf(std::int64_t day, std::int64_t first, std::int64_t length);

}  // namespace Kavra::Data::Calendar
