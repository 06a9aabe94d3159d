/*
 * Converts a boxed value to the type that a TypeInfo describes. Convert first settles null and
 * values that already fit, then tries the target as a number, and last goes through the remaining
 * kinds. For numbers, ToNumber looks at the C++ type held in the Value and passes it on to
 * FromNumber, ParseNumber or FromCharacter. The source value is never changed; what cannot be
 * converted ends in an exception.
 */
#include "framework/core/types/Convert.h"

#include <cmath>
#include <limits>
#include <utility>

#include "framework/core/types/NumberKinds.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"

namespace Varnis {

namespace {

template <class T>
concept Number = IntegerNumber<T> || std::floating_point<T> || std::same_as<T, Decimal>;

// in_range compares the mathematical values, so mixed signs are no problem: -1 does not fit ulong,
// and 300 does not fit byte.
template <IntegerNumber To>
To FromInteger(IntegerNumber auto number) {
    if (!std::in_range<To>(number)) throw OverflowException();
    return static_cast<To>(number);
}

template <IntegerNumber To>
To FromFloat(double number) {
    // In the default rounding mode ties go to the even neighbour: 2.5 becomes 2 and 3.5 becomes 4.
    // The range is checked after rounding, so for a byte 255.4 gives 255, while 255.5 becomes 256
    // and is refused.
    const double rounded = std::nearbyint(number);
    // The first number beyond the range is a power of two and therefore exact.
    const double end = std::ldexp(1.0, std::numeric_limits<To>::digits);
    // For int, digits is 31, so the range runs from -2^31 up to but not including 2^31. The
    // largest long could not serve as a limit, because as a double it rounds up to 2^63.
    const double begin = std::signed_integral<To> ? -end : 0.0;
    // Also refuses not-a-number.
    if (!(rounded >= begin && rounded < end)) throw OverflowException();
    // The cast must come after the check, as C++ leaves the result undefined for a number out of
    // range.
    return static_cast<To>(rounded);
}

// The first branch that matches wins, so the order matters: Decimal is dealt with before the
// general cast to floating point, and a float or double source before the integers at the end.
template <Number To, Number From>
To FromNumber(const From& number) {
    if constexpr (std::same_as<To, From>) {
        return number;
    } else if constexpr (std::same_as<To, Decimal>) {
        return Decimal(number);
    } else if constexpr (std::same_as<From, Decimal> && std::same_as<To, float>) {
        return number.ToFloat();
    } else if constexpr (std::same_as<From, Decimal> && std::same_as<To, double>) {
        return number.ToDouble();
    } else if constexpr (std::floating_point<To>) {
        return static_cast<To>(number);
    } else if constexpr (std::floating_point<From>) {
        return FromFloat<To>(number);
    } else if constexpr (std::same_as<From, Decimal>) {
        // Goes through the 64-bit integer of the same signedness and then narrows with a check: a
        // Decimal of 300 becomes the ulong 300, which FromInteger refuses for a byte.
        return std::signed_integral<To> ? FromInteger<To>(number.ToInt64())
                                        : FromInteger<To>(number.ToUInt64());
    } else {
        return FromInteger<To>(number);
    }
}

template <Number To>
To FromCharacter(char16_t letter) {
    if constexpr (std::integral<To>) {
        // in_range does not accept character types, so the letter becomes a plain 16-bit number
        // first. 'A' gives 65.
        return FromInteger<To>(static_cast<std::uint16_t>(letter));
    } else {
        throw InvalidCastException();
    }
}

template <Number To>
To ToNumber(const Value& value) {
    return std::visit(
        []<class From>(const From& held) -> To {
            if constexpr (std::same_as<From, bool>) {
                return To(held ? 1 : 0);
            } else if constexpr (Number<From>) {
                return FromNumber<To>(held);
            } else if constexpr (std::same_as<From, std::string>) {
                return ParseNumber<To>(held);
            } else if constexpr (std::same_as<From, Value::EnumNumber>) {
                // For an enumeration based on ulong the stored number is read as unsigned, so that
                // a member from 2^63 up does not turn negative and fail the range check.
                if (held.Type->Underlying().Kind() != TypeKind::U64) return FromNumber<To>(held.Number);
                return FromNumber<To>(static_cast<std::uint64_t>(held.Number));
            } else if constexpr (std::same_as<From, char16_t>) {
                return FromCharacter<To>(held);
            } else {
                throw InvalidCastException();
            }
        },
        value.Get());
}

// A text must be one of the two words, in any case and with white space around it allowed; "1"
// raises FormatException. Other values are compared as double, which may lose the low digits of a
// large integer but does not turn it into 0. Thus 0.5 is true.
bool ToBool(const Value& value) {
    const auto* text = std::get_if<std::string>(&value.Get());
    if (text == nullptr) return ToNumber<double>(value) != 0;
    const std::string_view word = CUtils::Trim(*text);
    if (EqualsIgnoreCase(word, "true")) return true;
    if (EqualsIgnoreCase(word, "false")) return false;
    throw FormatException();
}

char16_t ToCharacter(const Value& value) {
    if (const auto* text = std::get_if<std::string>(&value.Get())) {
        // The length is counted in UTF-16 units, so a character outside the basic plane, which
        // takes two, is refused like an empty text.
        const std::u16string units = ToUtf16(*text);
        if (units.size() != 1) throw FormatException("A character is a text of length 1.");
        return units[0];
    }
    if (!value.Integer()) throw InvalidCastException();
    // Going through ushort limits the code to 0 to 65535; -1 and 65536 raise OverflowException.
    return ToNumber<std::uint16_t>(value);
}

DateTime ToDateTime(const Value& value) {
    const auto* text = std::get_if<std::string>(&value.Get());
    if (text == nullptr) throw InvalidCastException();
    return DateTime::Parse(*text);
}

std::string ToPlainText(const Value& value) {
    // The texts of objects and collections are only for display.
    if (value.Address() != nullptr) throw InvalidCastException();
    return value.ToString();
}

}  // namespace

Value Convert(const Value& value, const TypeInfo& type) {
    if (value.IsNull()) {
        if (!type.HasNull()) throw InvalidCastException("Null has no value of this type.");
        return value;
    }
    // This comes before any conversion, so a value that already fits is returned as it is,
    // whatever its kind.
    if (type.IsAssignableFrom(value.Type())) return value;
    Value number;
    // The argument matters for its type alone, which selects the ToNumber to call. VisitNumberKind
    // returns false for a kind that is not a number, and the switch then decides.
    const auto toNumber = [&](auto zero) { number = ToNumber<decltype(zero)>(value); };
    if (VisitNumberKind(type.Kind(), toNumber)) return number;
    switch (type.Kind()) {
        case TypeKind::Bool:
            return ToBool(value);
        case TypeKind::Char:
            return ToCharacter(value);
        case TypeKind::Text:
            return ToPlainText(value);
        case TypeKind::DateTime:
            return ToDateTime(value);
        default:
            throw InvalidCastException();
    }
}

}  // namespace Varnis
