/*
 * Converts single values between their text and their type. Each ReadValue checks the whole text
 * and throws through Refuse or ReadMember when it does not fit; each TextOf writes a form that the
 * matching ReadValue understands. Vectors and quaternions share ReadNumbers and TextOfNumbers, and
 * blackboard values hand their work to the overloads for their parts. SplitList cuts lists into
 * the pieces that are then read one by one, and follows the same quotes and escapes as the
 * strings.
 */
#include "simulation/model/text/ValueText.h"

#include <algorithm>
#include <initializer_list>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"

namespace Simulation {

using Lockstep::BlackboardKey;
using Lockstep::BlackboardKind;
using Lockstep::BlackboardValue;
using Lockstep::Fixed;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector2;
using Lockstep::FixedVector3;
using Varnis::FormatException;

namespace {

[[noreturn]] void Refuse(std::string_view text, const std::string& what) {
    throw FormatException("\"" + std::string(text) + "\" is no " + what);
}

// The size of the type only chooses the wording of the error: one byte means the range from 0 to
// 255.
template <class T>
void ReadInteger(std::string_view text, T& value) {
    if (!Varnis::TryParseNumber(text, value))
        Refuse(text, sizeof value == 1 ? "number from 0 to 255" : "whole number");
}

// As many numbers as there are places, with a space between each two.
void ReadNumbers(std::string_view text, std::initializer_list<Fixed*> places) {
    // Takes a number off the front for each place. For "1 2" and two places, "1" is read and "2"
    // remains, then "2" is read and nothing remains. "1 2 3" leaves "3" over and is refused below.
    // Places before a bad number have already been written by then.
    std::string_view rest = text;
    const std::string what = "row of " + std::to_string(places.size()) + " numbers";
    for (Fixed* const place : places) {
        const std::string_view number = rest.substr(0, rest.find(' '));
        if (!ReadFixed(number, *place)) Refuse(text, what);
        // The last number has no space behind it, so the length is capped: remove_prefix must not
        // go past the end.
        rest.remove_prefix(std::min(number.size() + 1, rest.size()));
    }
    if (!rest.empty()) Refuse(text, what);
}

std::string TextOfNumbers(std::initializer_list<Fixed> numbers) {
    std::string text;
    for (const Fixed number : numbers) text += (text.empty() ? "" : " ") + ToText(number);
    return text;
}

}  // namespace

void ReadValue(std::string_view text, const TextNames&, bool& value) {
    if (text != "true" && text != "false") Refuse(text, "\"true\" or \"false\"");
    value = text == "true";
}
void ReadValue(std::string_view text, const TextNames&, std::uint8_t& value) {
    ReadInteger(text, value);
}
void ReadValue(std::string_view text, const TextNames&, std::int32_t& value) {
    ReadInteger(text, value);
}
void ReadValue(std::string_view text, const TextNames&, Fixed& value) {
    if (!ReadFixed(text, value)) Refuse(text, "number");
}
void ReadValue(std::string_view text, const TextNames&, FixedVector2& value) {
    ReadNumbers(text, {&value.X, &value.Y});
}
void ReadValue(std::string_view text, const TextNames&, FixedVector3& value) {
    ReadNumbers(text, {&value.X, &value.Y, &value.Z});
}
void ReadValue(std::string_view text, const TextNames&, FixedQuaternion& value) {
    ReadNumbers(text, {&value.X, &value.Y, &value.Z, &value.W});
}
void ReadValue(std::string_view text, const TextNames&, std::string& value) {
    value.clear();
    // Wraps around for an empty text, but the size is tested first on the next line, and end is
    // not used when that test fails.
    const std::size_t end = text.size() - 1;
    bool isWhole = text.size() >= 2 && text[0] == '"' && text[end] == '"';
    // Reads what stands between the outer quotes. A backslash moves on to the next letter, which
    // is taken as it is, except that n becomes a line break: "a\"b" gives a"b. A bare quote inside
    // is refused, and so is a backslash right before the last quote, since that leaves the text
    // without an end.
    for (std::size_t i = 1; isWhole && i < end; ++i) {
        const bool isEscaped = text[i] == '\\';
        i += isEscaped;
        isWhole = i < end && (isEscaped || text[i] != '"');
        value += isEscaped && text[i] == 'n' ? '\n' : text[i];
    }
    if (!isWhole) Refuse(text, "text between quotes");
}
// Reads into a string first, so value changes only after the length was checked. A name of exactly
// MaxLength is still accepted.
void ReadValue(std::string_view text, const TextNames& names, BlackboardKey& value) {
    std::string name;
    ReadValue(text, names, name);
    if (name.size() > BlackboardKey::MaxLength)
        Refuse(text, "name of " + std::to_string(BlackboardKey::MaxLength) + " letters at most");
    value = BlackboardKey(name);
}
// The text does not name its type, so the type follows from its form: the two words give a
// boolean, otherwise the number of spaces decides. "5" is a number, "5 0" a FixedVector2 and "5 0
// 1" a FixedVector3. With four numbers ReadNumbers finds one left over and refuses.
void ReadValue(std::string_view text, const TextNames& names, BlackboardValue& value) {
    // The argument only carries the type. It picks the ReadValue overload and then serves as the
    // place for the result.
    const auto read = [&]<class T>(T part) {
        ReadValue(text, names, part);
        value = part;
    };
    if (text == "true" || text == "false") return read(bool());
    switch (std::ranges::count(text, ' ')) {
        case 0:
            return read(Fixed());
        case 1:
            return read(FixedVector2());
        default:
            return read(FixedVector3());
    }
}

// Gives the number of the member as 64 bits, so that one function serves the enums of all types;
// the template in the header casts it back.
std::int64_t ReadMember(std::string_view text, const Varnis::TypeInfo& enumeration) {
    const Varnis::EnumMember* const member = enumeration.MemberOf(text);
    if (!member)
        throw FormatException("there is no " + std::string(enumeration.Name()) + " \"" + std::string(text) +
                              "\"");
    return member->Number;
}

std::string TextOf(const TextNames&, bool value) {
    return value ? "true" : "false";
}
std::string TextOf(const TextNames&, const FixedVector2& value) {
    return TextOfNumbers({value.X, value.Y});
}
std::string TextOf(const TextNames&, const FixedVector3& value) {
    return TextOfNumbers({value.X, value.Y, value.Z});
}
std::string TextOf(const TextNames&, const FixedQuaternion& value) {
    return TextOfNumbers({value.X, value.Y, value.Z, value.W});
}
// Undone by ReadValue for strings: quotes and backslashes get a backslash in front, and a line
// break becomes \n, which keeps the text on one line. Commas stay as they are, since SplitList
// ignores them between quotes.
std::string TextOf(const TextNames&, const std::string& value) {
    std::string text = "\"";
    for (const char c : value) {
        if (c == '"' || c == '\\') text += '\\';
        text += c == '\n' ? "\\n" : std::string(1, c);
    }
    return text + '"';
}
std::string TextOf(const TextNames& names, const BlackboardKey& value) {
    return TextOf(names, value.ToString());
}
// Writes no kind in front. The reader gets it back from the words true and false or from the count
// of numbers.
std::string TextOf(const TextNames& names, const BlackboardValue& value) {
    switch (value.Kind) {
        case BlackboardKind::Number:
            return TextOf(names, value.ToNumber());
        case BlackboardKind::Boolean:
            return TextOf(names, value.ToBoolean());
        case BlackboardKind::Vector2:
            return TextOf(names, value.ToVector2());
        case BlackboardKind::Vector3:
            return TextOf(names, value.ToVector3());
        default:
            throw Varnis::ArgumentException("texts know no entities on a blackboard");
    }
}

std::string MemberText(std::int64_t value, const Varnis::TypeInfo& enumeration) {
    const Varnis::EnumMember* const member = enumeration.MemberOf(value);
    if (!member)
        throw Varnis::ArgumentException(std::to_string(value) + " is no " + std::string(enumeration.Name()));
    return std::string(member->Name);
}

// Changes only the letters a to z, without regard to the locale. Digits and underscores stay:
// "box_2d" gives "BOX_2D".
std::string MemberTag(std::string_view name) {
    std::string tag(name);
    for (char& c : tag)
        if (c >= 'a' && c <= 'z') c = static_cast<char>(c - 'a' + 'A');
    return tag;
}

// Gives at least one piece: an empty text yields one empty piece, and "a," yields "a" and an empty
// one. For "x,y", z with the quotes as shown, the first comma is inside of them, so the pieces are
// "x,y" and z.
std::vector<std::string_view> SplitList(std::string_view text) {
    std::vector<std::string_view> pieces;
    bool isQuoted = false, isEscaped = false;
    std::size_t begin = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == ',' && !isQuoted) {
            pieces.push_back(Varnis::CUtils::Trim(text.substr(begin, i - begin)));
            begin = i + 1;
        }
        if (text[i] == '"' && !isEscaped) isQuoted = !isQuoted;
        isEscaped = text[i] == '\\' && !isEscaped;
    }
    pieces.push_back(Varnis::CUtils::Trim(text.substr(begin)));
    return pieces;
}

}  // namespace Simulation
