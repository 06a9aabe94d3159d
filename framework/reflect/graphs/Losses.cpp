/*
 * Holds the rules that recognise differences to be expected after a round trip through bytes, XML
 * or JSON. Each rule pairs a reason with a test on one Difference, and each format has a list of
 * the rules that apply to it. The tests rely on how CompareGraphs reports: the kind, the path and
 * the two values.
 */
#include "framework/reflect/graphs/Losses.h"

#include "framework/core/types/ContainerTypes.h"

namespace Varnis {

namespace {

constexpr std::int64_t kMillisecond = TimeSpan::TicksPerMillisecond;

// Nulls are ruled out before the types are read, so the rules that call this first can use As and
// Rank directly.
bool BothAre(const Difference& difference, TypeKind kind) {
    return difference.Kind == DifferenceKind::Value && !difference.Written.IsNull() &&
           !difference.Read.IsNull() && difference.Written.Type().Kind() == kind &&
           difference.Read.Type().Kind() == kind;
}

// Accepts only the exact cut to whole milliseconds. If a millisecond has 10,000 ticks, 25,999 must
// read as 20,000. Negative spans are not explained.
constexpr Loss kSpans{"Time spans travel in whole milliseconds.", [](const Difference& difference) {
                          if (!BothAre(difference, TypeKind::TimeSpan)) return false;
                          const std::int64_t written = difference.Written.As<TimeSpan>().Ticks();
                          return written >= 0 &&
                                 difference.Read.As<TimeSpan>().Ticks() == written - written % kMillisecond;
                      }};

constexpr Loss kStructures{"Structures do not travel where any value may stand.",
                           [](const Difference& difference) {
                               return !difference.Written.IsNull() && difference.Read.IsNull() &&
                                      difference.Written.Type().Kind() == TypeKind::Struct;
                           }};

// Both conditions must hold: the ticks are cut to the millisecond, and the date that was read has
// no clock. A local date without a fraction therefore fits too, as only its kind has changed.
constexpr Loss kDates{
    "The text of a date has whole milliseconds, and does not tell which clock it was read from.",
    [](const Difference& difference) {
        if (!BothAre(difference, TypeKind::DateTime)) return false;
        const std::int64_t written = difference.Written.As<DateTime>().Ticks();
        const auto read = difference.Read.As<DateTime>();
        return read.Ticks() == written - written % kMillisecond && read.Kind() == DateTimeKind::Unspecified;
    }};

// A null has no type to test, so the path shows where it stood: PathOf ends it with a bracket for
// a part that is no member.
constexpr Loss kNullTexts{
    "A null text in a collection reads as an empty one.", [](const Difference& difference) {
        return difference.Path.ends_with(']') && difference.Written.IsNull() && difference.Read == Value("");
    }};

constexpr Loss kOrder{"The entries of a map stand in the order of their keys' texts.",
                      [](const Difference& difference) { return difference.Kind == DifferenceKind::Order; }};

// CompareGraphs does not report two nulls, so Read has a type once Written is null.
constexpr Loss kNullBytes{"A null array of bytes reads as an empty one.", [](const Difference& difference) {
                              return difference.Written.IsNull() &&
                                     difference.Read.Type() == TypeOf<Array<std::uint8_t>>() &&
                                     PartsOf(difference.Read).empty();
                          }};

// An array of 2 x 3 with the elements 1 to 6 must read as the row 1 to 6. Its parts are compared
// here, because CompareGraphs stops at the differing types.
constexpr Loss kRanks{
    "An array of several dimensions reads as a row of its elements.", [](const Difference& difference) {
        return BothAre(difference, TypeKind::Array) && difference.Written.Type().Rank() > 1 &&
               difference.Read.Type().Rank() == 1 && PartsOf(difference.Written) == PartsOf(difference.Read);
    }};

}  // namespace

// The array is static, so the span stays valid after the return. The same holds for the two lists
// below.
std::span<const Loss> LossesOfBytes() {
    static constexpr Loss losses[] = {kSpans, kStructures};
    return losses;
}

std::span<const Loss> LossesOfXml() {
    static constexpr Loss losses[] = {kDates, kNullTexts, kOrder};
    return losses;
}

// Has no rule for order, so a map that comes back from JSON in another order is not explained.
std::span<const Loss> LossesOfJson() {
    static constexpr Loss losses[] = {kDates, kNullBytes, kRanks};
    return losses;
}

}  // namespace Varnis
