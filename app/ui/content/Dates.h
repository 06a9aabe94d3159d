#pragma once

#include <string>

#include "framework/core/types/DateTime.h"

// Dates with the month as a word, so that nobody mistakes 5/6 for the sixth of May.
namespace Quen {

std::string DayText(const Varnis::DateTime& date);     // "15 May", "5月15日"
std::string DateText(const Varnis::DateTime& date);    // "15 May 2024", "2024年5月15日"
std::string DateText(const Varnis::Text& time);        // takes a time as the design tables write it
std::string MomentText(const Varnis::DateTime& time);  // "15 May 2024 18:30"

}  // namespace Quen
