#include "framework/core/types/TimeSpan.h"

#include <cstdio>

#include "framework/core/base/Exceptions.h"

namespace Varnis {

TimeSpan TimeSpan::FromWhole(std::int64_t count, std::int64_t unit) {
    std::int64_t ticks = 0;
    if (__builtin_mul_overflow(count, unit, &ticks)) throw OverflowException();
    return TimeSpan(ticks);
}

TimeSpan TimeSpan::FromBroken(double count, std::int64_t unit) {
    const double ticks = count * static_cast<double>(unit);
    // Also refuses not-a-number.
    if (!(ticks >= -0x1p63 && ticks < 0x1p63)) throw OverflowException();
    return TimeSpan(static_cast<std::int64_t>(ticks));
}

std::string TimeSpan::ToString() const {
    const auto part = [this](std::int64_t unit, std::int64_t count) {
        return static_cast<int>(std::abs(ticks_ / unit % count));
    };
    char text[40];
    std::string result(ticks_ < 0 ? "-" : "");
    if (const std::int32_t days = Days(); days != 0) result += std::to_string(std::abs(days)) + ".";
    std::snprintf(text, sizeof text, "%02d:%02d:%02d", part(TicksPerHour, 24), part(TicksPerMinute, 60),
                  part(TicksPerSecond, 60));
    result += text;
    if (const int rest = part(1, TicksPerSecond); rest != 0) {
        std::snprintf(text, sizeof text, ".%07d", rest);
        result += text;
    }
    return result;
}

}  // namespace Varnis
