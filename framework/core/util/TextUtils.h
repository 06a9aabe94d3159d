#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Operations on texts. All positions, lengths and widths count UTF-16 units; one that lies outside the text
// raises IndexOutOfRangeException. Texts are sought and compared character by character, whatever the
// language of the machine.
namespace Varnis::CUtils {

// How the two IgnoreCase operations below compare.
enum class StringComparison : std::uint8_t { Ordinal, OrdinalIgnoreCase };
StringComparison StringComparisonIgnoreCase() noexcept;
void SetStringComparisonIgnoreCase(StringComparison comparison) noexcept;

bool StringEqualsIgnoreCase(std::string_view a, std::string_view b) noexcept;
bool StringStartWithIgnoreCase(std::string_view a, std::string_view b) noexcept;

// Without the white space at both ends, including that of Unicode.
std::string_view Trim(std::string_view text) noexcept;

// The parts between the separators, empty ones included: one more than there are separators.
std::vector<std::string_view> Split(std::string_view text, char separator);

// The characters from beginIndex up to, not including, endIndex.
std::string SubStringRange(std::string_view text, std::int32_t beginIndex, std::int32_t endIndex);
// `count` copies of `ch`.
std::string SequenceChar(char32_t ch, std::int32_t count);

// Replaces the first `src` until none is left, also those that a replacement has made: "a///b" with "/" for
// "//" is "a/b". A `dst` that holds `src` would never end and raises ArgumentException, as does an empty
// `src`.
std::string ReplaceAll(std::string_view text, std::string_view src, std::string_view dst);
std::string ReplaceAll(std::string_view text, char src, char dst);

// Finds the first `target`; `index` is -1 when there is none. The search begins at `start` and may be limited
// to `count` units.
bool TryIndexOf(std::string_view text, std::string_view target, std::int32_t& index);
bool TryIndexOf(std::string_view text, std::string_view target, std::int32_t& index, std::int32_t start);
bool TryIndexOf(std::string_view text, std::string_view target, std::int32_t& index, std::int32_t start,
                std::int32_t count);
// Finds the last `target`. This search runs backwards: `start` is the last unit that it looks at.
bool TryLastIndexOf(std::string_view text, std::string_view target, std::int32_t& index);
bool TryLastIndexOf(std::string_view text, std::string_view target, std::int32_t& index, std::int32_t start);
bool TryLastIndexOf(std::string_view text, std::string_view target, std::int32_t& index, std::int32_t start,
                    std::int32_t count);

// Fills up to `count` characters and never cuts. Anchor 0 puts the text to the left, 1 to the right, 2 in the
// middle (an odd space stands on the right); any other gives the filling alone.
std::string FillPlaceHolder(std::string_view src, std::int32_t count, char32_t placeholder = ' ',
                            std::int32_t anchor = 0);

// Puts `indent` before every line. The last line ends with a line break, too.
std::string Indent(std::string_view text, std::string_view indent = "    ");
std::string Indent(std::string_view text, std::int32_t indent, char32_t indentChar = ' ',
                   std::int32_t indentCharCount = 4);

// Joins the results of `action` for each line. One line break at the end of the text does not count as a
// line.
std::string ProcessAllLines(std::string_view text,
                            const std::function<std::string(std::string_view)>& action);

// The lines of `info` in a box of line-drawing characters.
std::string FormatBlockTableString(std::string_view info);

// What stands between the first `begin` and the last `end`; with `include`, both markers too. False, and an
// empty region, when the two do not follow one another.
bool GetTextRegion(std::string_view text, std::string_view begin, std::string_view end, std::string& region,
                   bool include = false);

// The trimmed contents of the brackets, one after another: "{1, 2} {3}" holds "1, 2" and "3". Nested brackets
// are not matched.
std::vector<std::string> GetArray2D(std::string_view text, char ltc = '{', char rtc = '}');

}  // namespace Varnis::CUtils
