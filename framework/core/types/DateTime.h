#pragma once

#include <compare>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "framework/core/types/TimeSpan.h"

namespace Varnis {

// Which clock a DateTime was read from.
enum class DateTimeKind : std::uint8_t { Unspecified, Utc, Local };

enum class DayOfWeek : std::int32_t { Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday };

// A moment of the years 1 to 9999, as ticks of 100 nanoseconds since 0001-01-01 00:00 on the clock that its
// kind names. Two moments compare by ticks alone, whatever their kinds. What lies outside those years raises
// ArgumentException.
class DateTime {
public:
    static constexpr std::int64_t MaxTicks = 3'155'378'975'999'999'999;

    // 0001-01-01 00:00, unspecified.
    constexpr DateTime() = default;
    explicit DateTime(std::int64_t ticks, DateTimeKind kind = DateTimeKind::Unspecified);
    DateTime(std::int32_t year, std::int32_t month, std::int32_t day, std::int32_t hour = 0,
             std::int32_t minute = 0, std::int32_t second = 0, std::int32_t millisecond = 0,
             DateTimeKind kind = DateTimeKind::Unspecified);

    // The current time, on the local clock or in UTC.
    static DateTime Now();
    static DateTime UtcNow();

    static std::int32_t DaysInMonth(std::int32_t year, std::int32_t month);

    std::int64_t Ticks() const noexcept { return ticks_; }
    DateTimeKind Kind() const noexcept { return kind_; }

    std::int32_t Year() const noexcept;
    std::int32_t Month() const noexcept;
    std::int32_t Day() const noexcept;
    std::int32_t Hour() const noexcept { return TimeOfDay().Hours(); }
    std::int32_t Minute() const noexcept { return TimeOfDay().Minutes(); }
    std::int32_t Second() const noexcept { return TimeOfDay().Seconds(); }
    std::int32_t Millisecond() const noexcept { return TimeOfDay().Milliseconds(); }
    Varnis::DayOfWeek DayOfWeek() const noexcept;
    // 1 to 366.
    std::int32_t DayOfYear() const noexcept;

    // Midnight of the same day.
    DateTime Date() const noexcept;
    TimeSpan TimeOfDay() const noexcept { return TimeSpan(ticks_ % TimeSpan::TicksPerDay); }

    // The same moment on the other clock. A time of unspecified kind counts as local in ToUniversalTime and
    // as UTC in ToLocalTime.
    DateTime ToUniversalTime() const;
    DateTime ToLocalTime() const;
    // The same ticks on another clock.
    DateTime WithKind(DateTimeKind kind) const noexcept;

    // The 64-bit form of files and messages: ticks in bits 0 to 61, bit 62 set for UTC, bit 63 for local
    // times, which travel as UTC and come back on the reader's own clock.
    std::int64_t ToBinary() const;
    static DateTime FromBinary(std::int64_t data);

    // "MM/dd/yyyy HH:mm:ss", or by a pattern: y, M, d, H (0 to 23), h (1 to 12), m and s for the parts and f
    // for the digits of a second's fraction. A single letter gives a number without leading zeros, two
    // letters (four for a year) with them; yy is the year without its century. Quoted text ('…') and all
    // other signs stand for themselves; other letters raise FormatException.
    std::string ToString() const;
    std::string ToString(std::string_view pattern) const;

    // Reads a text of exactly this pattern. When it returns false, `result` is 0001-01-01.
    static bool TryParseExact(std::string_view text, std::string_view pattern, DateTime& result);
    // Reads the usual forms: a date (2024-1-31, 2024/1/31, 1/31/2024), a time of day (23:59, with seconds and
    // milliseconds if wanted) or both. A time alone is one of today. Parse raises FormatException.
    static DateTime Parse(std::string_view text);
    static bool TryParse(std::string_view text, DateTime& result);

    DateTime operator+(TimeSpan span) const;
    DateTime operator-(TimeSpan span) const;
    TimeSpan operator-(const DateTime& other) const noexcept { return TimeSpan(ticks_ - other.ticks_); }
    DateTime& operator+=(TimeSpan span) { return *this = *this + span; }
    DateTime& operator-=(TimeSpan span) { return *this = *this - span; }

    friend bool operator==(const DateTime& a, const DateTime& b) noexcept { return a.ticks_ == b.ticks_; }
    friend std::strong_ordering operator<=>(const DateTime& a, const DateTime& b) noexcept {
        return a.ticks_ <=> b.ticks_;
    }

private:
    std::int64_t ticks_ = 0;
    DateTimeKind kind_ = DateTimeKind::Unspecified;
};

}  // namespace Varnis

template <>
struct std::hash<Varnis::DateTime> {
    std::size_t operator()(const Varnis::DateTime& time) const noexcept {
        return std::hash<std::int64_t>()(time.Ticks());
    }
};
