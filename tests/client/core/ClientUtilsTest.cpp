#include "client/core/ClientUtils.h"
#include "client/core/PriorityQueue.h"
#include "tests/framework/core/base/ErrorOf.h"

using namespace Varnis;
using namespace Kavra::Client::ClientUtils;

TEST(ClientUtils, ShowsTimesAsTheServerDoes) {
    EXPECT_EQ(GetTimeStamp(0).ToString("yyyy-MM-dd HH:mm:ss"), "1970-01-01 08:00:00");
    EXPECT_EQ(GetTimeStamp(DateTime(2040, 1, 1).WithKind(DateTimeKind::Utc)), 2208988800);
    EXPECT_TRUE(IsSameDayTimeStamp(0, 57599));
    EXPECT_FALSE(IsSameDayTimeStamp(0, 57600));
    EXPECT_EQ(GetBetweenDayTimeStamp(0, 57600), 1);
    EXPECT_EQ(GetBetweenDayTimeStamp(57600, 0), -1);
}

TEST(ClientUtils, RoundsToMinutes) {
    const DateTime odd(2026, 1, 2, 10, 17, 30);
    struct {
        DateTime time;
        int interval;
        std::string_view start, end;
    } const cases[] = {
        {odd, 15, "10:30:30", "10:15:30"},
        {DateTime(2026, 1, 2, 10, 50, 0), 15, "11:00:00", "10:45:00"},
        {DateTime(2026, 1, 2, 10, 45, 9), 15, "10:45:09", "10:45:09"},
        {odd, 0, "10:17:30", "10:17:30"},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(FixedStartDateTime(test.time, test.interval).ToString("HH:mm:ss"), test.start);
        EXPECT_EQ(FixedEndDateTime(test.time, test.interval).ToString("HH:mm:ss"), test.end);
    }
    const DateTime end(2026, 1, 2, 10, 37, 30);
    EXPECT_EQ(GetBetweenDateRange(odd, end, 10, "mm"), (std::vector<std::string>{"17", "27", "37"}));
    EXPECT_EQ(GetBetweenDateRange(odd, end, 0, "mm"), std::vector<std::string>{"17"});
}

TEST(ClientUtils, FindsWhenSomethingBeginsAnew) {
    // A Friday.
    const DateTime now = DateTime(2026, 1, 30, 12, 0, 0).WithKind(DateTimeKind::Local);
    const std::pair<DateTime, std::string_view> cases[] = {
        {GetTodayTimeStampUTC(12, 1, now), "30 12:01"},
        {GetTodayTimeStampUTC(12, 0, now), "31 12:00"},
        {GetTodayTimeStampUTC(12, now), "30 12:00"},
        {GetTodayTimeStampUTC(11, now), "31 11:00"},
        {GetTimeOfWeekTimeStampUTC(DayOfWeek::Saturday, 5, now), "31 05:00"},
        {GetTimeOfWeekTimeStampUTC(DayOfWeek::Friday, 5, now), "06 05:00"},
        {GetDayOfMonthTimeStampUTC(31, 5, now), "31 05:00"},
        {GetDayOfMonthTimeStampUTC(1, 5, now), "01 05:00"},
        {GetDayOfMonthTimeStampUTC(30, 5, now), "28 05:00"},
    };
    for (const auto& [time, expected] : cases) {
        EXPECT_EQ(time.Kind(), DateTimeKind::Utc);
        EXPECT_EQ(time.ToLocalTime().ToString("dd HH:mm"), expected);
    }
    EXPECT_EQ(LastDayOfMonth(DateTime(2028, 2, 3)).ToString("dd HH:mm:ss"), "29 23:59:59");
}

TEST(ClientUtils, WritesColours) {
    EXPECT_EQ(HexConverter(0xFF001080), "#FF0010");
}

TEST(PriorityQueue, GivesTheSmallestFirst) {
    Kavra::Client::PriorityQueue<int> queue;
    for (const int item : {5, 1, 4, 2, 3, 1}) queue.Enqueue(item);
    EXPECT_EQ(queue.Peek(), 1);
    for (const int item : {1, 1, 2, 3, 4, 5}) EXPECT_EQ(queue.Dequeue(), item);
    EXPECT_EQ(queue.Count(), 0);
    EXPECT_EQ(ErrorOf([&] { queue.Dequeue(); }), "Queue is empty");
}
