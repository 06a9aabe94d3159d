#include "framework/core/util/MeasureText.h"

#include <utility>

#include "framework/core/util/Format.h"

namespace Varnis::CUtils {

namespace {

std::string FillPlaces(std::string_view format,
                       std::initializer_list<std::pair<std::string_view, std::string>> places) {
    std::string text(format);
    for (const auto& [name, part] : places) {
        for (std::size_t at = text.find(name); at != std::string::npos;
             at = text.find(name, at + part.size())) {
            text.replace(at, name.size(), part);
        }
    }
    return text;
}

std::string TwoDigits(std::int64_t number) {
    return FormatNumber(number, "D2");
}

}  // namespace

std::string ToBytesSizeString(std::int64_t bytes) {
    constexpr std::pair<char, int> units[] = {{'t', 40}, {'g', 30}, {'m', 20}, {'k', 10}};
    for (const auto& [name, shift] : units) {
        if (bytes < std::int64_t{11} << shift) continue;
        return ToText(bytes >> shift) + "." + ToText((bytes >> (shift - 10)) % 1024) + name;
    }
    return ToText(bytes) + "b";
}

std::string ToBytesString(std::int64_t bytes, std::string_view format, bool upper) {
    constexpr std::string_view units = "bkmgt";
    auto value = static_cast<double>(bytes);
    std::size_t unit = 0;
    while (unit + 1 < units.size() && value / 1024 > 10) {
        value /= 1024;
        ++unit;
    }
    const char name = units[unit];
    return FormatNumber(value, format) + (upper ? static_cast<char>(name - 'a' + 'A') : name);
}

std::string FormatTime(const DateTime& time, std::string_view format) {
    return FillPlaces(format, {{"YY", FormatNumber(time.Year(), "D4")},
                               {"MM", TwoDigits(time.Month())},
                               {"DD", TwoDigits(time.Day())},
                               {"hh", TwoDigits(time.Hour())},
                               {"mm", TwoDigits(time.Minute())},
                               {"ss", TwoDigits(time.Second())}});
}

std::string FormatTime(std::int64_t seconds, std::string_view format) {
    return FillPlaces(format, {{"hh", ToText(seconds / 3600)},
                               {"mm", TwoDigits(seconds / 60 % 60)},
                               {"ss", TwoDigits(seconds % 60)}});
}

}  // namespace Varnis::CUtils
