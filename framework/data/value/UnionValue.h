#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/Value.h"

namespace Varnis {

class UnionValue;
using UnionValueArray = ArrayList<UnionValue>;
using UnionValueMap = HashMap<UnionValue, UnionValue>;

namespace Detail {

// Unsigned 64-bit numbers are left out, because the largest ones do not fit into a signed integer.
template <class T>
concept UnionNumber = std::floating_point<T> || std::same_as<T, bool> || std::signed_integral<T> ||
    (std::unsigned_integral<T> && sizeof(T) < sizeof(std::int64_t));

template <class T>
concept UnionPlain =
    (UnionNumber<T> && !std::same_as<T, char> && !std::same_as<T, char16_t>) || std::is_enum_v<T> ||
    std::convertible_to<const T&, std::string_view> || std::same_as<T, DateTime> ||
    std::same_as<T, TimeSpan> || std::same_as<T, Ref<Array<std::uint8_t>>>;

}  // namespace Detail

// A value in a script or a configuration: nothing, a number, a truth value, a text, a member of an
// enumeration, a time, bytes, a map or an array of such values, or any other object.
//
// Copies share the map or the array that they hold. Apart from that, a value never changes.
class UnionValue {
public:
    enum class InnerType : std::uint8_t {
        Null,
        Integer,
        Boolean,
        Float,
        DateTime,
        TimeSpan,
        Enum,
        Binary,
        String,
        UnionValueMap,
        UnionValueArray,
        External,
    };

    // TryMapToArray stops when it has counted up to here.
    static constexpr int MaxConvertArraySize = 65535;

    // A null value.
    UnionValue() = default;
    // Integers become 64-bit integers and floats become doubles, so that 5 is one value whatever its type
    // was.
    template <Detail::UnionPlain T>
    UnionValue(const T& value) : value_(Widened(value)) {}
    template <Detail::UnionNumber T>
    UnionValue(const std::optional<T>& value) : UnionValue(value ? UnionValue(*value) : UnionValue()) {}

    // Keeps the value with its exact type: an int32 does not equal an int64 with the same number. `desc`
    // counts when values are compared. For a member of an enumeration it can name the enumeration.
    static UnionValue Create(Varnis::Value value, Text desc = nullptr);
    // Null for what is not native, see IsNativeObj.
    static UnionValue ToUnionValue(const Varnis::Value& value);
    // A new and empty map or array.
    static UnionValue NewMap();
    static UnionValue NewArray();

    const Varnis::Value& Value() const noexcept { return value_; }
    const Text& Desc() const noexcept { return desc_; }

    // ---- What it holds

    // A single character has no code and raises an Exception.
    InnerType InnerTypeCode() const;
    bool IsNull() const noexcept { return value_.IsNull(); }
    bool IsInteger() const;  // a Decimal, too
    bool IsBoolean() const;
    bool IsFloat() const;
    bool IsPrimitive() const { return IsInteger() || IsFloat() || IsBoolean(); }
    bool IsEnum() const;
    bool IsString() const;
    bool IsBinary() const;
    bool IsDateTime() const;
    bool IsTimeSpan() const;
    bool IsMap() const { return Map() != nullptr; }
    bool IsArray() const { return Arr() != nullptr; }
    bool IsNative() const { return IsNativeObj(value_); }
    bool IsExternal() const { return !IsNative() && !IsMap() && !IsArray(); }

    // Nothing, numbers but Decimal, truth values, characters, texts, members of enumerations, times and
    // bytes.
    static bool IsNativeObj(const Varnis::Value& value);
    static bool IsNativeType(const TypeInfo& type);
    static bool IsIntegerType(const TypeInfo& type);

    // ---- Elements of a map or an array. Other kinds have no elements.

    // Null when the value is of another kind.
    Ref<UnionValueMap> Map() const;
    Ref<UnionValueArray> Arr() const;

    int ElementCount() const;
    // The elements of an array have the keys 0, 1, 2 …. A negative key raises IndexOutOfRangeException.
    UnionValue GetElement(const UnionValue& key, const UnionValue& defaultValue = {}) const;
    // An array grows as far as necessary, filled with nulls. For a value that is neither a map nor an array
    // nothing happens.
    void SetElement(const UnionValue& key, const UnionValue& value) const;
    // An element that is null counts as absent.
    bool ContainsKey(const UnionValue& key) const { return !GetElement(key).IsNull(); }
    bool ContainsValue(const UnionValue& value) const;

    using ElementAction = std::function<void(const UnionValue& key, const UnionValue& value)>;
    using ElementPredicate = std::function<bool(const UnionValue& key, const UnionValue& value)>;
    void ForEachElement(const ElementAction& action) const;
    // Stops at the first element for which `predicate` returns false, and then returns false.
    bool TrueForEachElement(const ElementPredicate& predicate) const;

    // The elements of an array as a map with the keys startIndex, startIndex + 1 …. Null for other kinds.
    UnionValue TryArrayToMap(std::int64_t startIndex) const;
    // The values of a map whose keys are startIndex, startIndex + 1 …, in this order. Null for every other
    // map. `force` skips keys that are no numbers, and fills holes with nulls. `removeEmptyEnd` drops nulls
    // at the end.
    UnionValue TryMapToArray(bool force, int startIndex, bool removeEmptyEnd) const;
    // True for a float in the range of an int whose fraction is 0.00001 at most; `ret` is then its whole
    // part.
    bool TryFloatToInt(UnionValue& ret) const;

    // ---- Readings. They convert as Convert (framework/core/types/Convert.h) does and raise its errors. Null
    // reads as 0, as the text "null", as the time 0 and as no bytes; it is no truth value and no time span.

    std::int64_t ToInt64() const;
    std::int32_t ToInt32() const { return static_cast<std::int32_t>(ToInt64()); }
    std::uint64_t ToUInt64() const;
    double ToDouble() const;
    float ToSingle() const { return static_cast<float>(ToDouble()); }
    bool ToBoolean() const;
    std::string ToString() const;
    // Also reads a text, and a map with "Year", "Month", "Day", "Hour", "Minute" and "Second".
    DateTime ToDateTime() const;
    TimeSpan ToTimeSpan() const;
    Ref<Array<std::uint8_t>> ToBinary() const;
    // The member of the enumeration that Desc names. A value that is a member already stays as it is.
    Varnis::Value ToEnum() const;
    // The value for a place of `conversionType`. If there is no conversion, the result is this UnionValue
    // itself.
    Varnis::Value ToType(const TypeInfo& conversionType) const;

    // ---- Comparing

    // Values are equal when their type, value and description are the same. Maps, arrays and objects equal
    // only themselves.
    friend bool operator==(const UnionValue& a, const UnionValue& b) = default;
    // Compares maps and arrays by their elements, in their order.
    bool DeepEquals(const UnionValue& other) const;
    // Negative when this value comes first. Numbers are compared by value, members of one enumeration by
    // their numbers, everything else by its text.
    int CompareTo(const UnionValue& other) const;
    std::size_t Hash() const;

private:
    friend struct TypeEntry<UnionValue>;

    template <class T>
    static auto Widened(const T& value) {
        if constexpr (std::floating_point<T>) {
            return static_cast<double>(value);
        } else if constexpr (std::integral<T> && !std::same_as<T, bool>) {
            return static_cast<std::int64_t>(value);
        } else {
            return Varnis::Value(value);
        }
    }

    Varnis::Value value_;
    Text desc_;
};

}  // namespace Varnis

DESCRIBE_TYPE(Varnis::UnionValue);

template <>
struct std::hash<Varnis::UnionValue> {
    std::size_t operator()(const Varnis::UnionValue& value) const { return value.Hash(); }
};
