#pragma once

#include <cstdint>

#include "framework/core/types/DateTime.h"

// The days and weeks of the game, the same on the server and in windows. Days are counted since 1970 and
// begin at midnight in UTC+8, weeks on Monday. Moments are seconds since 1970.
namespace Kavra::Data::Calendar {

std::int64_t DayOf(std::int64_t moment);
std::int64_t WeekOf(std::int64_t moment);
// When that day begins, and its number for the Monday of a week.
std::int64_t BeginOf(std::int64_t day);
std::int64_t MondayOf(std::int64_t week);
// By the clock of this machine.
std::int64_t Today();
// A moment in UTC as the tables tell times.
Varnis::DateTime Here(const Varnis::DateTime& moment = Varnis::DateTime::UtcNow());
Varnis::DateTime DateOf(std::int64_t day);

// Rounds of so many days follow each other from the first day on: when the one of this day begins.
std::int64_t RoundOf(std::int64_t day, std::int64_t first, std::int64_t length);

}  // namespace Kavra::Data::Calendar
