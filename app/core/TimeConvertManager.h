#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "framework/core/types/DateTime.h"

// Converts the hours of a competition from the server's text to what players read.
namespace Quen::TimeConvertManager {

// Reads "12:00-14:00" as two times of today. Any other form raises ArgumentException.
std::pair<Varnis::DateTime, Varnis::DateTime> ParseUtcTimeRange(std::string_view utcTimeRange);

// Both times in the time zone of this machine, such as "20:00".
std::pair<std::string, std::string> ConvertUtcToLocalAndFormat(
    const std::pair<Varnis::DateTime, Varnis::DateTime>& range);

}  // namespace Quen::TimeConvertManager
