/*
 * Searches, cuts, pads and reshapes UTF-8 texts for callers that count in UTF-16 units. The
 * searches turn a unit into a byte with ByteAt, look for the target among the bytes, and let Found
 * turn the result back into a unit. What works line by line goes through ForEachPiece, and padding
 * is made by SequenceChar. The only shared state is the comparison mode, which the two IgnoreCase
 * operations read on each call.
 */
#include "framework/core/util/TextUtils.h"

#include <algorithm>
#include <atomic>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::CUtils {

namespace {

// Relaxed access is enough for this setting, since no other data is published along with it.
std::atomic<StringComparison> ignoreCase{StringComparison::OrdinalIgnoreCase};

constexpr bool IsWhiteSpace(char32_t c) {
    return c == ' ' || (c >= '\t' && c <= '\r') || c == 0x85 || c == 0xA0 || c == 0x1680 ||
           (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F ||
           c == 0x3000;
}

// Must come before the conversion to unsigned, which would turn -1 into a huge position.
std::size_t Checked(std::int32_t position) {
    if (position < 0) throw IndexOutOfRangeException();
    return static_cast<std::size_t>(position);
}

// The byte at which this UTF-16 unit begins. A unit beyond the end of the text is an error.
std::size_t ByteAt(std::string_view text, std::int32_t unit) {
    const std::size_t byte = ByteOfUnit(text, Checked(unit));
    // ByteOfUnit stops at the end for every unit that is too large, so only the length tells them
    // apart. In "abc", unit 3 is the end and allowed, while unit 4 also gives byte 3 but raises.
    if (byte == text.size() && LengthUtf16(text) < Checked(unit)) throw IndexOutOfRangeException();
    return byte;
}

bool Found(std::string_view text, std::size_t byte, std::int32_t& index) {
    index = byte == std::string_view::npos ? -1 : static_cast<std::int32_t>(UnitOfByte(text, byte));
    return index >= 0;
}

// Calls visit(line) for each piece between line breaks; a text without any is one piece.
template <class Visit>
void ForEachPiece(std::string_view text, Visit visit) {
    // A break at the very end leaves one more, empty piece: "a\n" is visited as "a" and "". An
    // empty text is visited once.
    for (;;) {
        const std::size_t end = text.find('\n');
        visit(text.substr(0, end));
        if (end == std::string_view::npos) return;
        text.remove_prefix(end + 1);
    }
}

std::string_view WithoutEnd(std::string_view text, char end) {
    if (text.ends_with(end)) text.remove_suffix(1);
    return text;
}

}  // namespace

StringComparison StringComparisonIgnoreCase() noexcept {
    return ignoreCase.load(std::memory_order_relaxed);
}

void SetStringComparisonIgnoreCase(StringComparison comparison) noexcept {
    ignoreCase.store(comparison, std::memory_order_relaxed);
}

bool StringEqualsIgnoreCase(std::string_view a, std::string_view b) noexcept {
    return StringComparisonIgnoreCase() == StringComparison::Ordinal ? a == b : EqualsIgnoreCase(a, b);
}

bool StringStartWithIgnoreCase(std::string_view a, std::string_view b) noexcept {
    return StringComparisonIgnoreCase() == StringComparison::Ordinal ? a.starts_with(b)
                                                                     : StartsWithIgnoreCase(a, b);
}

// The parts are views into `text` and must not outlive its characters. An empty text gives one
// empty part.
std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (std::size_t end; (end = text.find(separator)) != std::string_view::npos; text.remove_prefix(end + 1))
        parts.push_back(text.substr(0, end));
    parts.push_back(text);
    return parts;
}

std::string_view Trim(std::string_view text) noexcept {
    while (!text.empty()) {
        const Utf8Character first = FirstCharacter(text);
        if (!IsWhiteSpace(first.code)) break;
        text.remove_prefix(first.size);
    }
    while (!text.empty()) {
        // Steps back over continuation bytes to where the last character begins; U+3000, for
        // example, takes three bytes.
        std::size_t last = text.size() - 1;
        while (last > 0 && (text[last] & 0xC0) == 0x80) --last;
        const Utf8Character character = FirstCharacter(text.substr(last));
        // The decoded character must reach the end of the text. If a space is followed by a stray
        // continuation byte, the step back lands on the space, and cutting there would drop the
        // stray byte too.
        if (!IsWhiteSpace(character.code) || last + character.size < text.size()) break;
        text = text.substr(0, last);
    }
    return text;
}

std::string SubStringRange(std::string_view text, std::int32_t beginIndex, std::int32_t endIndex) {
    // An endIndex before beginIndex makes the length negative, so it raises as well.
    return SubstringUtf16(text, Checked(beginIndex), Checked(endIndex - beginIndex));
}

std::string SequenceChar(char32_t ch, std::int32_t count) {
    std::string character;
    AppendCharacter(character, ch);
    std::string text;
    // Checked also guards the loop below: a negative count raises here instead of giving an empty
    // text.
    text.reserve(character.size() * Checked(count));
    for (std::int32_t copy = 0; copy < count; ++copy) text += character;
    return text;
}

std::string ReplaceAll(std::string_view text, std::string_view src, std::string_view dst) {
    if (src.empty() || dst.find(src) != std::string_view::npos) {
        throw ArgumentException("Replacing this text by that one would never end.");
    }
    // Reversed, so that the next character is the last one. Replacements go back there, because together with
    // what follows they may make another `src`.
    std::string rest(text.rbegin(), text.rend());
    std::string result;
    while (!rest.empty()) {
        // Before each step `result` holds no `src`, so a new one can only appear at its end. For
        // "a///b" with "/" for "//", `result` grows to "a//", is cut to "a", and the "/" goes back
        // in front of "/b"; the same happens once more, and "a/b" remains.
        result += rest.back();
        rest.pop_back();
        if (!result.ends_with(src)) continue;
        result.resize(result.size() - src.size());
        rest.append(dst.rbegin(), dst.rend());
    }
    return result;
}

// Two equal characters raise ArgumentException, even if the text does not contain them.
std::string ReplaceAll(std::string_view text, char src, char dst) {
    return ReplaceAll(text, std::string_view(&src, 1), std::string_view(&dst, 1));
}

bool TryIndexOf(std::string_view text, std::string_view target, std::int32_t& index) {
    return Found(text, text.find(target), index);
}

bool TryIndexOf(std::string_view text, std::string_view target, std::int32_t& index, std::int32_t start) {
    return Found(text, text.find(target, ByteAt(text, start)), index);
}

bool TryIndexOf(std::string_view text, std::string_view target, std::int32_t& index, std::int32_t start,
                std::int32_t count) {
    // Cutting the text here means that a match must end within the range, not just begin there:
    // "ca" is not found in the first 3 units of "abcabc". Byte positions stay valid for the whole
    // text, as only its end is missing.
    const std::string_view searched = text.substr(0, ByteAt(text, start + count));
    return Found(text, searched.find(target, ByteAt(text, start)), index);
}

bool TryLastIndexOf(std::string_view text, std::string_view target, std::int32_t& index) {
    return Found(text, text.rfind(target), index);
}

bool TryLastIndexOf(std::string_view text, std::string_view target, std::int32_t& index, std::int32_t start) {
    // A count of start + 1 reaches back to unit 0.
    return TryLastIndexOf(text, target, index, start, start + 1);
}

bool TryLastIndexOf(std::string_view text, std::string_view target, std::int32_t& index, std::int32_t start,
                    std::int32_t count) {
    // An empty text has no unit to start from.
    if (text.empty()) return Found(text, std::string_view::npos, index);
    const std::size_t end = ByteAt(text, start + 1);
    const std::size_t begin = ByteAt(text, start + 1 - count);
    // One search is enough: if the last match begins before `begin`, no other can begin later. In
    // "abcabc" with start 4, the last "bc" that fits begins at unit 1; a count of 4 allows it, a
    // count of 3 does not.
    const std::size_t found = text.substr(0, end).rfind(target);
    return Found(text, found != std::string_view::npos && found >= begin ? found : std::string_view::npos,
                 index);
}

std::string FillPlaceHolder(std::string_view src, std::int32_t count, char32_t placeholder,
                            std::int32_t anchor) {
    const auto missing = count - static_cast<std::int32_t>(LengthUtf16(src));
    // Comes before the anchor is looked at, so a text that is wide enough is returned whole for
    // any anchor.
    if (missing <= 0) return std::string(src);
    // With "abc", a count of 6 and anchor 2, 3 are missing: 1 goes before the text and 2 after it.
    const std::int32_t before = anchor == 1 ? missing : anchor == 2 ? missing / 2 : 0;
    if (anchor < 0 || anchor > 2) return SequenceChar(placeholder, missing);
    return SequenceChar(placeholder, before).append(src) + SequenceChar(placeholder, missing - before);
}

std::string Indent(std::string_view text, std::string_view indent) {
    std::string result;
    ForEachPiece(text, [&](std::string_view line) { result.append(indent).append(line) += '\n'; });
    return result;
}

std::string Indent(std::string_view text, std::int32_t indent, char32_t indentChar,
                   std::int32_t indentCharCount) {
    return Indent(text, SequenceChar(indentChar, indent * indentCharCount));
}

std::string ProcessAllLines(std::string_view text,
                            const std::function<std::string(std::string_view)>& action) {
    std::string result;
    bool isFirst = true;
    // Of "a\r\nb\r\n" only the last "\n" goes here; the "\r" before it falls away with those of
    // the other lines below. The results are joined by "\n" alone.
    ForEachPiece(WithoutEnd(WithoutEnd(text, '\r'), '\n'), [&](std::string_view line) {
        if (!isFirst) result += '\n';
        isFirst = false;
        result += action(WithoutEnd(line, '\r'));
    });
    return result;
}

std::string FormatBlockTableString(std::string_view info) {
    std::size_t longest = 0;
    // The width must be known before the upper edge is drawn, hence a first pass over the lines.
    ForEachPiece(info, [&](std::string_view line) { longest = std::max(longest, LengthUtf16(line)); });
    const auto width = static_cast<std::int32_t>(longest);
    const std::string edge = SequenceChar(U'\u2500', width);
    std::string result = "\u250C" + edge + "\u2510\n";
    ForEachPiece(
        info, [&](std::string_view line) { result += "\u2502" + FillPlaceHolder(line, width) + "\u2502\n"; });
    return result + "\u2514" + edge + "\u2518\n";
}

bool GetTextRegion(std::string_view text, std::string_view begin, std::string_view end, std::string& region,
                   bool include) {
    region.clear();
    const std::size_t first = text.find(begin);
    const std::size_t last = text.rfind(end);
    // Equal positions mean that a single marker served as both, as when `begin` and `end` are the
    // same text and it occurs once.
    if (first == std::string_view::npos || last == std::string_view::npos || first >= last) return false;
    // Markers that overlap have nothing between them.
    const std::size_t inner = first + begin.size();
    if (inner > last) return false;
    region = include ? text.substr(first, last + end.size() - first) : text.substr(inner, last - inner);
    return true;
}

std::vector<std::string> GetArray2D(std::string_view text, char ltc, char rtc) {
    std::vector<std::string> groups;
    for (;;) {
        const std::size_t left = text.find(ltc);
        const std::size_t right = text.find(rtc);
        // A missing `ltc` gives npos, the largest value, so the second test covers it too. A
        // closing bracket in front of the next opening one ends the search: "} {1}" gives no
        // groups.
        if (right == std::string_view::npos || left >= right) return groups;
        groups.emplace_back(Trim(text.substr(left + 1, right - left - 1)));
        text.remove_prefix(right + 1);
    }
}

}  // namespace Varnis::CUtils
