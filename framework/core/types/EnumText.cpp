/*
 * Reads an enumeration value from text, first as a number and, failing that, as a list of member
 * names whose bits are joined.
 */
#include "framework/core/types/EnumText.h"

#include "framework/core/types/NumberKinds.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"

namespace Varnis {

namespace {

// False for a text that is no number at all.
bool ReadEnumNumber(const TypeInfo& type, std::string_view text, std::int64_t& number) {
    ParseResult read = ParseResult::Malformed;
    // The visitor passes a variable of the underlying type, so the enumeration's own width sets
    // the range.
    VisitNumberKind(type.Underlying().Kind(), [&](auto place) {
        read = ReadNumber(text, NumberStyle::Integer, place);
        // The lambda is also compiled for kinds that are no integers.
        if constexpr (std::integral<decltype(place)>) number = static_cast<std::int64_t>(place);
    });
    if (read == ParseResult::OutOfRange) throw OverflowException();
    return read == ParseResult::Ok;
}

}  // namespace

Value ParseEnum(const TypeInfo& type, std::string_view text, bool ignoreCase) {
    if (type.Kind() != TypeKind::Enum) throw ArgumentException(type.FullName() + " is no enumeration.");
    std::int64_t number = 0;
    if (ReadEnumNumber(type, text, number)) return Value::OfEnum(type, number);
    for (std::string_view rest = text; !rest.empty();) {
        const std::size_t comma = std::min(rest.find(','), rest.size());
        const EnumMember* member = type.MemberOf(CUtils::Trim(rest.substr(0, comma)), ignoreCase);
        if (member == nullptr) break;
        // Members 1 and 4 together give 5.
        number |= member->Number;
        if (comma == rest.size()) return Value::OfEnum(type, number);
        // After a comma at the end nothing is left, so the loop stops and the text is refused.
        rest.remove_prefix(comma + 1);
    }
    throw ArgumentException("\"" + std::string(text) + "\" is no member of " + type.FullName() + ".");
}

}  // namespace Varnis
