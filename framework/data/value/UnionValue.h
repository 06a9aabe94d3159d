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

// Unsigned 64-bit numbers are left out, because they would not all fit.
template <class T>
concept UnionNumber = std::floating_point<T> || std::same_as<T, bool> || std::signed_integral<T> ||
    (std::unsigned_integral<T> && sizeof(T) < sizeof(std::int64_t));

template <class T>
concept UnionPlain =
    (UnionNumber<T> && !std::same_as<T, char> && !std::same_as<T, char16_t>) || std::is_enum_v<T> ||
    std::convertible_to<const T&, std::string_view> || std::same_as<T, DateTime> ||
    std::same_as<T, TimeSpan> || std::same_as<T, Ref<Array<std::uint8_t>>>;

}  // namespace Detail

// What a script or a configuration says: nothing, a number, a truth value, a text, a member of an
// enumeration, a time, bytes, a map or an array of such values, or any other object.
//
// Copies share the map or the array that they hold. Nothing else of a value ever changes.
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

    // How far TryMapToArray counts.
    static constexpr int MaxConvertArraySize = 65535;

    // Null.
    UnionValue() = default;
    // Integers become 64-bit ones and floats doubles, so that 5 is one value whatever its type was.
    template <Detail::UnionPlain T>
    UnionValue(const T& value) : value_(Widened(value)) {}
    template <Detail::UnionNumber T>
    UnionValue(const std::optional<T>& value) : UnionValue(value ? UnionValue(*value) : UnionValue()) {}

    // Any value as it is, with its exact type: an int32 does not equal the int64 of the same number. The
    // description counts when values are compared; for members of enumerations it can name their type.
    static UnionValue Create(Varnis::Value value, Text desc = nullptr);
    // Null for what is not native, see IsNativeObj.
    static UnionValue ToUnionValue(const Varnis::Value& value);
    // New and empty.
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

    // ---- Elements of a map or an array. Other kinds have none.

    // Null when this is no map, or no array.
    Ref<UnionValueMap> Map() const;
    Ref<UnionValueArray> Arr() const;

    int ElementCount() const;
    // Elements of an array have integers as keys, counted from 0. Below 0 is an IndexOutOfRangeException.
    UnionValue GetElement(const UnionValue& key, const UnionValue& defaultValue = {}) const;
    // An array grows as far as it must, with nulls. Other kinds stay as they are.
    void SetElement(const UnionValue& key, const UnionValue& value) const;
    // An element that is null counts as absent.
    bool ContainsKey(const UnionValue& key) const { return !GetElement(key).IsNull(); }
    bool ContainsValue(const UnionValue& value) const;

    using ElementAction = std::function<void(const UnionValue& key, const UnionValue& value)>;
    using ElementPredicate = std::function<bool(const UnionValue& key, const UnionValue& value)>;
    void ForEachElement(const ElementAction& action) const;
    // Stops at the first element for which the answer is false.
    bool TrueForEachElement(const ElementPredicate& predicate) const;

    // The elements of an array under startIndex, startIndex + 1 …; null for other kinds.
    UnionValue TryArrayToMap(std::int64_t startIndex) const;
    // The values of a map whose keys are startIndex, startIndex + 1 … in its order; null for every other map.
    // `force` skips keys that are no numbers and fills holes with nulls. `removeEmptyEnd` drops nulls at the
    // end.
    UnionValue TryMapToArray(bool force, int startIndex, bool removeEmptyEnd) const;
    // Whether this is a float that is a whole number but for 0.00001; `ret` becomes that integer.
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
    // Also from a text, and from a map with "Year", "Month", "Day", "Hour", "Minute" and "Second".
    DateTime ToDateTime() const;
    TimeSpan ToTimeSpan() const;
    Ref<Array<std::uint8_t>> ToBinary() const;
    // A member of the enumeration that the description names, unless this is a member already.
    Varnis::Value ToEnum() const;
    // For a place of that type. Types that no reading serves get this UnionValue itself.
    Varnis::Value ToType(const TypeInfo& conversionType) const;

    // ---- Comparing

    // Same type, same value, same description. Maps, arrays and objects equal only themselves.
    friend bool operator==(const UnionValue& a, const UnionValue& b) = default;
    // Maps and arrays by their elements, in their order.
    bool DeepEquals(const UnionValue& other) const;
    // Negative when this comes first: numbers by value, members of one enumeration by number, everything else
    // by its text.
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
