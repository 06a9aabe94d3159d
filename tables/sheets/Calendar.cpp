/*
 * Turns moments into days and weeks and back with integer arithmetic, shifted by eight hours so
 * that a day changes at midnight in UTC+8.
 */
#include "tables/sheets/Calendar.h"

using namespace Varnis;

namespace Kavra::Data::Calendar {

namespace {

constexpr std::int64_t kDay = 24 * 60 * 60;
constexpr std::int64_t kEast = 8 * 60 * 60;
// 1970 began on a Thursday.
constexpr std::int64_t kDaysBehindMonday = 3;

}  // namespace

std::int64_t DayOf(std::int64_t moment) {
    return (moment + kEast) / kDay;
}
std::int64_t WeekOf(std::int64_t moment) {
    // Day 4, the first Monday, gives (4 + 3) / 7 = 1, and MondayOf(1) leads back to 4.
    return (DayOf(moment) + kDaysBehindMonday) / 7;
}
std::int64_t BeginOf(std::int64_t day) {
    return day * kDay - kEast;
}
std::int64_t MondayOf(std::int64_t week) {
    return week * 7 - kDaysBehindMonday;
}

std::int64_t Today() {
    return (Here() - DateTime(1970, 1, 1)).Ticks() / TimeSpan::TicksPerDay;
}
DateTime Here(const DateTime& moment) {
    return moment + TimeSpan::FromSeconds(kEast);
}
DateTime DateOf(std::int64_t day) {
    return DateTime(1970, 1, 1) + TimeSpan(day * TimeSpan::TicksPerDay);
}

std::int64_t RoundOf(std::int64_t day, std::int64_t first, std::int64_t length) {
    // With first 3 and length 5, day 17 gives 17 - 14 % 5 = 13. A length of 0 must not reach the
    // %.
    return length == 0 ? first : day - (day - first) % length;
}

}  // namespace Kavra::Data::Calendar
