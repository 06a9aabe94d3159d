/*
 * Writes and reads times by a pattern. Both directions run the same loop: TakeStep cuts one step
 * from the pattern, then ToString appends the number from PartOf, or TryParseExact takes digits
 * off the text with TakePart. TryParse builds its patterns from a short list and hands them to
 * TryParseExact until one fits. Checks on the values themselves are left to the DateTime
 * constructors.
 */
#include <algorithm>
#include <optional>

#include "framework/core/base/Exceptions.h"
#include "framework/core/types/DateTime.h"

namespace Varnis {

namespace {

// One step of a pattern: a part of the time and how many letters ask for it, or a text that stands for
// itself.
struct PatternStep {
    // 0 marks a step that is literal text.
    char part = 0;
    std::int32_t letters = 0;
    // Points into the pattern, so the pattern's characters must outlive the step.
    std::string_view literal;
};

// Cuts the next step from the front of a pattern that is not empty.
PatternStep TakeStep(std::string_view& pattern) {
    const char first = pattern.front();
    PatternStep step;
    std::size_t size = 1;
    if (first == '\'') {
        const std::size_t end = pattern.find('\'', 1);
        if (end == std::string_view::npos) throw FormatException("A quote in a date pattern does not end.");
        // The quotes themselves are left out of the literal but counted in size; '' gives an empty
        // literal.
        step.literal = pattern.substr(1, end - 1);
        size = end + 1;
    } else if ((first >= 'a' && first <= 'z') || (first >= 'A' && first <= 'Z')) {
        // When the run of equal letters reaches the end of the pattern, the search returns npos,
        // and min turns that into the length.
        size = std::min(pattern.find_first_not_of(first), pattern.size());
        // Seven digits of a fraction reach down to a single tick.
        const std::size_t most = first == 'y' ? 4 : first == 'f' ? 7 : 2;
        if (std::string_view("yMdHhmsf").find(first) == std::string_view::npos || size > most) {
            throw FormatException("A date pattern cannot hold \"" + std::string(pattern.substr(0, size)) +
                                  "\".");
        }
        step.part = first;
        step.letters = static_cast<std::int32_t>(size);
    } else {
        step.literal = pattern.substr(0, 1);
    }
    // Moves the caller's view on. size is at least 1, so loops over the pattern come to an end.
    pattern.remove_prefix(size);
    return step;
}

// The number that a step shows.
std::int32_t PartOf(const DateTime& time, const PatternStep& step) {
    switch (step.part) {
        case 'y':
            // One or two letters drop the century: 2024 gives 24, 2005 gives 5.
            return step.letters > 2 ? time.Year() : time.Year() % 100;
        case 'M':
            return time.Month();
        case 'd':
            return time.Day();
        case 'H':
            return time.Hour();
        case 'h':
            // Midnight and noon both show 12: (0 + 11) % 12 + 1 and (12 + 11) % 12 + 1. Hour 13
            // shows 1.
            return (time.Hour() + 11) % 12 + 1;
        case 'm':
            return time.Minute();
        case 's':
            return time.Second();
        default:
            break;
    }
    auto fraction = static_cast<std::int32_t>(time.Ticks() % TimeSpan::TicksPerSecond);
    // Cuts digits off without rounding. For "fff", 1234567 ticks are divided four times and give
    // 123.
    for (std::int32_t digits = 7; digits > step.letters; --digits) fraction /= 10;
    return fraction;
}

// Cuts the number of a step from the front of the text; -1 when it is not there.
std::int32_t TakePart(std::string_view& text, const PatternStep& step) {
    // A single letter accepts one or two digits, as "M" must read both 1 and 12. Longer runs and f
    // demand their exact number of digits.
    const bool isLoose = step.letters == 1 && step.part != 'f';
    const std::size_t most = isLoose ? 2 : static_cast<std::size_t>(step.letters);
    std::size_t size = 0;
    std::int32_t number = 0;
    for (; size < std::min(most, text.size()) && text[size] >= '0' && text[size] <= '9'; ++size) {
        number = number * 10 + (text[size] - '0');
    }
    // The text is still uncut at this point, so a failure leaves it as it was.
    if (size == 0 || (!isLoose && size < most)) return -1;
    text.remove_prefix(size);
    return number;
}

}  // namespace

std::string DateTime::ToString() const {
    return ToString("MM/dd/yyyy HH:mm:ss");
}

std::string DateTime::ToString(std::string_view pattern) const {
    std::string text;
    while (!pattern.empty()) {
        const PatternStep step = TakeStep(pattern);
        text += step.literal;
        if (step.part == 0) continue;
        const std::string number = std::to_string(PartOf(*this, step));
        // Taking the larger size first keeps the unsigned difference from going below zero. "MM"
        // puts one zero before 3, and "M" adds none to 12.
        text.append(std::max(number.size(), static_cast<std::size_t>(step.letters)) - number.size(), '0');
        text += number;
    }
    return text;
}

bool DateTime::TryParseExact(std::string_view text, std::string_view pattern, DateTime& result) {
    // Set before the first return, so failures leave the default value. A malformed pattern still
    // raises FormatException, because TakeStep runs outside the try block.
    result = DateTime();
    // Optional, to tell a missing part from a given one. A part that the pattern names twice keeps
    // its last number.
    std::optional<std::int32_t> year, month, day;
    std::int32_t hour = 0, minute = 0, second = 0, fraction = 0;
    while (!pattern.empty()) {
        const PatternStep step = TakeStep(pattern);
        if (step.part == 0) {
            if (!text.starts_with(step.literal)) return false;
            text.remove_prefix(step.literal.size());
            continue;
        }
        std::int32_t number = TakePart(text, step);
        if (number < 0) return false;
        switch (step.part) {
            case 'y':
                // "24" is read as 2024.
                year = step.letters > 2 ? number : 2000 + number;
                break;
            case 'M':
                month = number;
                break;
            case 'd':
                day = number;
                break;
            case 'H':
            case 'h':
                hour = number;
                break;
            case 'm':
                minute = number;
                break;
            case 's':
                second = number;
                break;
            default:
                // Scales the digits to ticks: 250 from "fff" is multiplied by ten four times and
                // becomes 2500000, a quarter of a second.
                for (std::int32_t digits = step.letters; digits < 7; ++digits) number *= 10;
                fraction = number;
        }
    }
    if (!text.empty()) return false;
    // Month 13 or hour 24 gets this far; the constructors raise ArgumentException, which becomes
    // false here.
    try {
        const bool hasDate = year || month || day;
        // With some date part given, a missing year is the current one and a missing month or day
        // is 1. With none, the date is today on the local clock.
        const DateTime date = hasDate
                                  ? DateTime(year ? *year : Now().Year(), month.value_or(1), day.value_or(1))
                                  : Now().Date();
        // The date 0001-01-01 contributes no ticks, so time.Ticks() is the bare time of day.
        const DateTime time(1, 1, 1, hour, minute, second);
        result = DateTime(date.Ticks() + time.Ticks() + fraction);
    } catch (const ArgumentException&) {
        return false;
    }
    return true;
}

bool DateTime::TryParse(std::string_view text, DateTime& result) {
    while (text.starts_with(' ')) text.remove_prefix(1);
    while (text.ends_with(' ')) text.remove_suffix(1);
    // A year needs exactly four digits and a month at most two, so 1/31/2024 cannot be taken for
    // the form that begins with the year.
    for (const std::string date : {"yyyy-M-d", "yyyy/M/d", "M/d/yyyy", ""}) {
        for (const std::string time : {"", "H:m", "H:m:s", "H:m:s.fff"}) {
            // The empty pattern would match an empty text and return today.
            if (date.empty() && time.empty()) continue;
            const std::string between = date.empty() || time.empty() ? "" : " ";
            if (TryParseExact(text, date + between + time, result)) return true;
        }
    }
    return false;
}

DateTime DateTime::Parse(std::string_view text) {
    DateTime result;
    if (!TryParse(text, result)) throw FormatException("The text is no date or time.");
    return result;
}

}  // namespace Varnis
