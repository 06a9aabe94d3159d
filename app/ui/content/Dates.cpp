/*
 * Builds dates from translated patterns. The month is translated first and then put into a pattern
 * that is translated too, so each language can choose its own order.
 */
#include "app/ui/content/Dates.h"

#include <array>

#include "app/core/Lang.h"

namespace Quen {

namespace {

std::string MonthOf(const Varnis::DateTime& date) {
    static constexpr std::array keys = {"1月", "2月", "3月", "4月",  "5月",  "6月",
                                        "7月", "8月", "9月", "10月", "11月", "12月"};
    // May is month 5 and takes index 4, "5月". A month outside 1 to 12 would throw from `at`.
    return Lang(keys.at(static_cast<std::size_t>(date.Month()) - 1));
}

}  // namespace

std::string DayText(const Varnis::DateTime& date) {
    return Lang("{0}{1}日", MonthOf(date), date.Day());
}

std::string DateText(const Varnis::DateTime& date) {
    return Lang("{0}年{1}{2}日", date.Year(), MonthOf(date), date.Day());
}

std::string DateText(const Varnis::Text& time) {
    return DateText(Varnis::DateTime::Parse(time.View()));
}

std::string MomentText(const Varnis::DateTime& time) {
    return DateText(time) + " " + time.ToString("HH:mm");
}

}  // namespace Quen
