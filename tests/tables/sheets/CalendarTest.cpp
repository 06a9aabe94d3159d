/*
 * Checks that a round of seven days changes at the server's midnight, by asking for its first day
 * one second before and after each border.
 */
#include <gtest/gtest.h>

#include "tables/sheets/Calendar.h"

namespace Kavra::Data {
namespace {

// In UTC, Monday begins on Sunday at 16:00.
TEST(CalendarTest, AWeekOfGiftsBeginsWhereTheServerIs) {
    constexpr std::int64_t newYear = 1704067200;  // a Monday, in UTC
    // Nineteen weeks after 1 January 2024 is 13 May; taking off eight hours gives midnight at
    // UTC+8.
    constexpr std::int64_t monday = newYear + 19 * 7 * 86400 - 8 * 3600;
    const auto weekOf = [](std::int64_t moment) {
        const std::int64_t first = Calendar::RoundOf(Calendar::DayOf(moment), Calendar::DayOf(newYear), 7);
        return Calendar::DateOf(first).ToString("yyyy.MM.dd");
    };
    EXPECT_EQ(weekOf(monday - 1), "2024.05.06");
    EXPECT_EQ(weekOf(monday), "2024.05.13");
    EXPECT_EQ(weekOf(monday + 7 * 86400 - 1), "2024.05.13");
    EXPECT_EQ(Calendar::WeekOf(monday - 1) + 1, Calendar::WeekOf(monday));
}

}  // namespace
}  // namespace Kavra::Data
