/*
 * Checks calendar times and time spans, both counted in ticks of 100 nanoseconds. The tests cover
 * the parts of a date, local time and UTC, the 64-bit binary form, and texts written and read by
 * pattern or in the usual forms. Results of local times depend on the time zone of the process, so
 * the fixture sets it through the environment and takes it back after a test. Dates and spans that
 * leave their range must throw instead of wrapping around.
 */
#include <cstdlib>
#include <ctime>
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/types/DateTime.h"

namespace Varnis {
namespace {

// Sets the time zone of the process, and restores it after each test.
class DateTimeTest : public testing::Test {
protected:
    static void UseZone(const char* zone) {
        setenv("TZ", zone, 1);
        // The C library takes over a changed TZ for certain only after this call.
        tzset();
    }
    // The destructor runs after a failed test too, so a zone cannot leak into the next one.
    ~DateTimeTest() override {
        unsetenv("TZ");
        tzset();
    }
};

TEST_F(DateTimeTest, PartsOfTheCalendar) {
    const DateTime time(2024, 2, 29, 23, 59, 58, 123);
    EXPECT_EQ(time.Ticks(), 638448479981230000);
    EXPECT_EQ(time.Year(), 2024);
    EXPECT_EQ(time.Month(), 2);
    EXPECT_EQ(time.Day(), 29);
    EXPECT_EQ(time.Hour(), 23);
    EXPECT_EQ(time.Minute(), 59);
    EXPECT_EQ(time.Second(), 58);
    EXPECT_EQ(time.Millisecond(), 123);
    EXPECT_EQ(time.DayOfWeek(), DayOfWeek::Thursday);
    // 31 days of January and 29 of February.
    EXPECT_EQ(time.DayOfYear(), 60);
    // The brackets matter: a full day added to the last date would pass the end of the range and
    // throw before the tick could be taken away.
    EXPECT_EQ(DateTime(9999, 12, 31) + (TimeSpan::FromDays(1) - TimeSpan(1)), DateTime(DateTime::MaxTicks));
    // 1900 can be divided by 100 but not by 400, so it is no leap year.
    EXPECT_EQ(DateTime::DaysInMonth(1900, 2), 28);
    EXPECT_THROW(DateTime(2023, 2, 29), ArgumentException);
    EXPECT_THROW(DateTime(0, 1, 1), ArgumentException);
    EXPECT_THROW(DateTime(2023, 1, 1, 24), ArgumentException);
    EXPECT_THROW(DateTime() - TimeSpan(1), ArgumentException);
    // The sum exceeds 64 bits, so the range has to be checked without an overflow on the way.
    EXPECT_THROW(DateTime(2023, 1, 1) + TimeSpan(INT64_MAX), ArgumentException);
}

TEST_F(DateTimeTest, LocalTimesFollowTheZone) {
    // In this notation the sign is turned around: -1 means one hour ahead of UTC. Summer time runs
    // from the last Sunday in March to the last Sunday in October, when it ends at 3 o'clock.
    UseZone("CET-1CEST,M3.5.0,M10.5.0/3");
    // On 31 March the clock jumps from 2 to 3, so 1:59 is 0:59 in UTC and 3:00 is 1:00. On 27
    // October 1:30 is still summer time, which gives 23:30 of the day before.
    const struct {
        DateTime local;
        std::int32_t utcHour;
    } cases[] = {
        {DateTime(2024, 1, 15, 12), 11},
        {DateTime(2024, 7, 15, 12), 10},
        {DateTime(2024, 3, 31, 1, 59), 0},
        {DateTime(2024, 3, 31, 3), 1},
        {DateTime(2024, 10, 27, 1, 30), 23},
        {DateTime(2024, 10, 27, 2, 30), 1},  // exists twice on this day; standard time counts
        {DateTime(2024, 10, 27, 3), 2},
    };
    for (const auto& [local, utcHour] : cases) {
        const DateTime utc = local.WithKind(DateTimeKind::Local).ToUniversalTime();
        EXPECT_EQ(utc.Hour(), utcHour) << local.ToString();
        EXPECT_EQ(utc.Kind(), DateTimeKind::Utc);
        EXPECT_EQ(utc.ToLocalTime(), local) << local.ToString();
    }
    // The two clock readings are taken one after the other, so a few seconds of difference are
    // allowed.
    EXPECT_NEAR((DateTime::Now() - DateTime::UtcNow().ToLocalTime()).TotalSeconds(), 0, 5);
    EXPECT_EQ(DateTime::Now().Kind(), DateTimeKind::Local);
}

TEST_F(DateTimeTest, BinaryForm) {
    UseZone("XXX-8");
    const DateTime utc(2000, 1, 1, 0, 0, 0, 0, DateTimeKind::Utc);
    // The two highest bits hold the kind: 0x4 in the top digit marks UTC and 0x8 local time. The
    // rest are ticks, and for a local time they are those in UTC, which is why both numbers end
    // alike. A time of no stated kind is written as its bare ticks.
    EXPECT_EQ(utc.ToBinary(), 0x48C1220247E44000);
    const DateTime local = utc.ToLocalTime();
    EXPECT_EQ(local.Hour(), 8);
    EXPECT_EQ(static_cast<std::uint64_t>(local.ToBinary()), 0x88C1220247E44000u);
    EXPECT_EQ(DateTime(5).ToBinary(), 5);

    // Early on the first day, the time in UTC lies before the year 1.
    const DateTime first(1, 1, 1, 3, 0, 0, 0, DateTimeKind::Local);
    for (const DateTime& time : {utc, local, first, DateTime(7), DateTime(DateTime::MaxTicks)}) {
        const DateTime read = DateTime::FromBinary(time.ToBinary());
        EXPECT_EQ(read, time) << time.ToString();
        EXPECT_EQ(read.Kind(), time.Kind()) << time.ToString();
    }
    const std::int64_t written = first.ToBinary();
    UseZone("XXX0");
    // Without an offset, 5 hours before the start cannot be shown as a date. The time comes back
    // as 24 - 5 = 19 o'clock on the first day.
    EXPECT_EQ(DateTime::FromBinary(written), DateTime(1, 1, 1, 19));
    // Here writing and reading both use the new zone, so the 8 o'clock of the old one is kept.
    EXPECT_EQ(DateTime::FromBinary(local.ToBinary()).Hour(), 8);
    EXPECT_THROW(DateTime::FromBinary(DateTime::MaxTicks + 1), ArgumentException);
    // The limit on the ticks holds with the bit for local time set as well.
    EXPECT_THROW(DateTime::FromBinary(INT64_MIN | (DateTime::MaxTicks + 1)), ArgumentException);
}

TEST_F(DateTimeTest, PatternsWriteAndRead) {
    // 40 ms and 1234 ticks make a fraction of 0.0401234 seconds, which tells three decimals from
    // seven in the patterns below.
    const DateTime time = DateTime(2024, 1, 5, 13, 7, 9, 40) + TimeSpan(1234);
    const struct {
        const char* pattern;
        const char* text;
    } cases[] = {
        {"yyyyMMdd_HHmmss_fff", "20240105_130709_040"},
        {"yyyy-M-d HH:mm:ss", "2024-1-5 13:07:09"},
        {"'day 'd, h.m.s fffffff", "day 5, 1.7.9 0401234"},
        {"yy/MM/dd", "24/01/05"},
    };
    for (const auto& [pattern, text] : cases) EXPECT_EQ(time.ToString(pattern), text);
    EXPECT_EQ(time.ToString(), "01/05/2024 13:07:09");
    // A letter that is no known part of a pattern is an error, and so is a quote that is not
    // closed.
    EXPECT_THROW(time.ToString("yyyy K"), FormatException);
    EXPECT_THROW(time.ToString("'open"), FormatException);

    DateTime read;
    EXPECT_TRUE(DateTime::TryParseExact("20240105_130709_040", "yyyyMMdd_HHmmss_fff", read));
    EXPECT_EQ(read, DateTime(2024, 1, 5, 13, 7, 9, 40));
    // Reading by pattern is strict about digits, blanks and ranges: one decimal too few or too
    // many, a leading blank, month 13 and hour 25 all fail.
    for (const char* text : {"", "2024-01-31", "20240105_130709_04", "20240105_130709_0400",
                             " 20240105_130709_040", "20241305_130709_040", "20240105_250709_040"}) {
        EXPECT_FALSE(DateTime::TryParseExact(text, "yyyyMMdd_HHmmss_fff", read)) << text;
        // A failure resets the target, which held a valid time from the call before.
        EXPECT_EQ(read, DateTime()) << text;
    }
}

TEST_F(DateTimeTest, ReadsTheUsualForms) {
    // Slashes are read by the place of the year: year first in one text, but month first in
    // 1/31/2024.
    const struct {
        const char* text;
        DateTime time;
    } cases[] = {
        {"2024-01-31", DateTime(2024, 1, 31)},
        {" 2024/1/31 8:05 ", DateTime(2024, 1, 31, 8, 5)},
        {"1/31/2024 23:59:59", DateTime(2024, 1, 31, 23, 59, 59)},
        {"2024-01-31 23:59:59.123", DateTime(2024, 1, 31, 23, 59, 59, 123)},
    };
    for (const auto& [text, time] : cases) EXPECT_EQ(DateTime::Parse(text), time) << text;
    EXPECT_EQ(DateTime::Parse("12:30").TimeOfDay(), TimeSpan::FromMinutes(750));
    // A time without a date is given one that depends on the implementation, so the test asks for
    // no exact day.
    EXPECT_GT(DateTime::Parse("12:30").Year(), 2000);
    for (const char* text : {"", "today", "2024-02-30", "25:00", "2024-01-31 x"}) {
        EXPECT_THROW(DateTime::Parse(text), FormatException) << text;
    }
}

TEST(TimeSpanTest, PartsAndTexts) {
    // The fraction appears only if it is not zero, and then with all seven digits. The smallest
    // span has no positive counterpart in 64 bits, so its text cannot be made by simply negating
    // it.
    const struct {
        TimeSpan span;
        const char* text;
    } cases[] = {
        {TimeSpan(), "00:00:00"},
        {TimeSpan::FromMinutes(90), "01:30:00"},
        {TimeSpan::FromMilliseconds(1.5), "00:00:00.0015000"},
        {-TimeSpan::FromHours(49) - TimeSpan(1), "-2.01:00:00.0000001"},
        {TimeSpan(INT64_MIN), "-10675199.02:48:05.4775808"},
    };
    for (const auto& [span, text] : cases) EXPECT_EQ(span.ToString(), text);
    const TimeSpan span = -TimeSpan::FromSeconds(3725);
    // The parts carry the sign of the whole: -3725 seconds are -1 hour, -2 minutes and -5 seconds.
    EXPECT_EQ(span.Hours(), -1);
    EXPECT_EQ(span.Minutes(), -2);
    EXPECT_EQ(span.TotalSeconds(), -3725);
    // 10,000 ticks to the millisecond keep this number just below the 64-bit limit of
    // 9,223,372,036,854,775,807. Two milliseconds more would pass it.
    EXPECT_EQ(TimeSpan::FromMilliseconds(922'337'203'685'476).Ticks(), 9'223'372'036'854'760'000);
    EXPECT_THROW(TimeSpan::FromMilliseconds(std::int64_t{922'337'203'685'478}), OverflowException);
    EXPECT_THROW(TimeSpan::FromDays(1e9), OverflowException);
}

}  // namespace
}  // namespace Varnis
