#pragma once

#include <string>

#include "framework/core/types/DateTime.h"

// Days as players write them, so that none reads 5/6 as the sixth of May.
namespace Quen {

std::string DayText(const Varnis::DateTime& date);     // "15 May", "5月15日"
std::string DateText(const Varnis::DateTime& date);    // "15 May 2024", "2024年5月15日"
std::string DateText(const Varnis::Text& time);        // of a time as the design tables write it
std::string MomentText(const Varnis::DateTime& time);  // "15 May 2024 18:30"

}  // namespace Quen
