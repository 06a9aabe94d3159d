#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <functional>
#include <string>

namespace Varnis {

// A length of time, perhaps negative, as a signed 64-bit count of ticks of 100 nanoseconds.
class TimeSpan {
public:
    static constexpr std::int64_t TicksPerMillisecond = 10'000;
    static constexpr std::int64_t TicksPerSecond = 1'000 * TicksPerMillisecond;
    static constexpr std::int64_t TicksPerMinute = 60 * TicksPerSecond;
    static constexpr std::int64_t TicksPerHour = 60 * TicksPerMinute;
    static constexpr std::int64_t TicksPerDay = 24 * TicksPerHour;

    constexpr TimeSpan() = default;
    explicit constexpr TimeSpan(std::int64_t ticks) noexcept : ticks_(ticks) {}

    // `count` is an integer or a floating-point number; fractions of a tick are dropped. A span that is too
    // long raises OverflowException.
    static TimeSpan FromMilliseconds(auto count) { return From(count, TicksPerMillisecond); }
    static TimeSpan FromSeconds(auto count) { return From(count, TicksPerSecond); }
    static TimeSpan FromMinutes(auto count) { return From(count, TicksPerMinute); }
    static TimeSpan FromHours(auto count) { return From(count, TicksPerHour); }
    static TimeSpan FromDays(auto count) { return From(count, TicksPerDay); }

    constexpr std::int64_t Ticks() const noexcept { return ticks_; }

    // The parts of the span, as a clock shows them: 90 minutes are 1 hour and 30 minutes. All of them are
    // negative or 0 in a negative span.
    constexpr std::int32_t Days() const noexcept { return static_cast<std::int32_t>(ticks_ / TicksPerDay); }
    constexpr std::int32_t Hours() const noexcept { return Part(TicksPerHour, 24); }
    constexpr std::int32_t Minutes() const noexcept { return Part(TicksPerMinute, 60); }
    constexpr std::int32_t Seconds() const noexcept { return Part(TicksPerSecond, 60); }
    constexpr std::int32_t Milliseconds() const noexcept { return Part(TicksPerMillisecond, 1000); }

    // The whole span in one unit, with its fraction.
    constexpr double TotalDays() const noexcept { return Total(TicksPerDay); }
    constexpr double TotalHours() const noexcept { return Total(TicksPerHour); }
    constexpr double TotalMinutes() const noexcept { return Total(TicksPerMinute); }
    constexpr double TotalSeconds() const noexcept { return Total(TicksPerSecond); }
    constexpr double TotalMilliseconds() const noexcept { return Total(TicksPerMillisecond); }

    // "[-][d.]hh:mm:ss[.fffffff]"
    std::string ToString() const;

    constexpr TimeSpan operator-() const noexcept { return TimeSpan(-ticks_); }
    constexpr TimeSpan operator+(TimeSpan other) const noexcept { return TimeSpan(ticks_ + other.ticks_); }
    constexpr TimeSpan operator-(TimeSpan other) const noexcept { return TimeSpan(ticks_ - other.ticks_); }
    constexpr TimeSpan& operator+=(TimeSpan other) noexcept { return *this = *this + other; }
    constexpr TimeSpan& operator-=(TimeSpan other) noexcept { return *this = *this - other; }
    constexpr auto operator<=>(const TimeSpan&) const noexcept = default;

private:
    static TimeSpan From(std::integral auto count, std::int64_t unit) { return FromWhole(count, unit); }
    static TimeSpan From(std::floating_point auto count, std::int64_t unit) {
        return FromBroken(count, unit);
    }
    static TimeSpan FromWhole(std::int64_t count, std::int64_t unit);
    static TimeSpan FromBroken(double count, std::int64_t unit);
    constexpr std::int32_t Part(std::int64_t unit, std::int64_t count) const noexcept {
        return static_cast<std::int32_t>(ticks_ / unit % count);
    }
    constexpr double Total(std::int64_t unit) const noexcept {
        return static_cast<double>(ticks_) / static_cast<double>(unit);
    }

    std::int64_t ticks_ = 0;
};

}  // namespace Varnis

template <>
struct std::hash<Varnis::TimeSpan> {
    std::size_t operator()(Varnis::TimeSpan span) const noexcept {
        return std::hash<std::int64_t>()(span.Ticks());
    }
};
