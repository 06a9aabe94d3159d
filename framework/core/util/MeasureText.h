#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "framework/core/types/DateTime.h"

// Sizes and times as people read them.
namespace Varnis::CUtils {

// In whole numbers of two units: "11.5k" is 11 KiB and 5 bytes. A unit is used from 11 of it on, so 11263
// bytes are "11263b".
std::string ToBytesSizeString(std::int64_t bytes);

// In the largest unit of which there are more than 10, by a number pattern: 5 MiB are "5120K".
std::string ToBytesString(std::int64_t bytes, std::string_view format = "#.##", bool upper = true);

// Puts the parts of the time in the places of YY (the whole year), MM, DD, hh, mm and ss.
std::string FormatTime(const DateTime& time, std::string_view format = "YYMMDD_hhmmss");

// A length of time: hh are all hours, mm and ss two digits of what remains.
std::string FormatTime(std::int64_t seconds, std::string_view format = "hh:mm:ss");

}  // namespace Varnis::CUtils
