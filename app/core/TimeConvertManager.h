#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "framework/core/types/DateTime.h"

// When a competition is open, as the server writes it and as players read it.
namespace Quen::TimeConvertManager {

// "12:00-14:00" as the two times of today. Any other form raises ArgumentException.
std::pair<Varnis::DateTime, Varnis::DateTime> ParseUtcTimeRange(std::string_view utcTimeRange);

// Both by the clock of this machine, as "20:00".
std::pair<std::string, std::string> ConvertUtcToLocalAndFormat(
    const std::pair<Varnis::DateTime, Varnis::DateTime>& range);

}  // namespace Quen::TimeConvertManager
