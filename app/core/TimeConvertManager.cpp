#include "app/core/TimeConvertManager.h"

#include "framework/core/base/Exceptions.h"

namespace Quen::TimeConvertManager {

using Varnis::DateTime;

std::pair<DateTime, DateTime> ParseUtcTimeRange(std::string_view utcTimeRange) {
    const std::size_t middle = utcTimeRange.find('-');
    std::pair<DateTime, DateTime> range;
    if (middle == std::string_view::npos || utcTimeRange.find('-', middle + 1) != std::string_view::npos ||
        !DateTime::TryParse(utcTimeRange.substr(0, middle), range.first) ||
        !DateTime::TryParse(utcTimeRange.substr(middle + 1), range.second))
        throw Varnis::ArgumentException("无法解析的时间段格式");
    return range;
}

std::pair<std::string, std::string> ConvertUtcToLocalAndFormat(const std::pair<DateTime, DateTime>& range) {
    const auto format = [](const DateTime& time) { return time.ToLocalTime().ToString("HH:mm"); };
    return {format(range.first), format(range.second)};
}

}  // namespace Quen::TimeConvertManager
