/*
 * Implements a value that can hold a scalar, a byte block, a map or an array, together with a text
 * desc_. The Is functions classify the content by its type description, and the element functions,
 * conversions and comparisons branch on them. Maps and arrays are held by reference and reached
 * through Map and Arr, whose result is tested before use, so most element functions accept a value
 * of the wrong kind and do nothing or return a default. ToType gathers the single conversions
 * behind a type chosen at run time.
 */
#include "framework/data/value/UnionValue.h"

#include <algorithm>
#include <cmath>

#include "base/geometry/numbers/Numbers.h"
#include "framework/core/base/DepthLimit.h"
#include "framework/core/types/Convert.h"
#include "framework/core/types/EnumText.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/reflect/text/ScalarText.h"

// A UnionValue holds its fields privately, but is described like any structure.
#pragma clang diagnostic ignored "-Winvalid-offsetof"

namespace Varnis {

const TypeInfo& TypeEntry<UnionValue>::Get() {
    static constexpr FieldInfo fields[] = {
        {"Value", &AccessTo<Value>, offsetof(UnionValue, value_)},
        {"Desc", &AccessTo<Text>, offsetof(UnionValue, desc_)},
    };
    // The description is created on the first call and never freed, and the field table is static,
    // so references to both stay valid until the program ends.
    static const auto& type = *new TypeInfo(
        {.Kind = TypeKind::Struct, .FullName = "Varnis.UnionValue", .Fields = fields, .Create = [] {
             return Value(UnionValue());
         }});
    return type;
}

namespace {

TypeKind KindOf(const Value& value) {
    // Void stands for null, so the Is functions can compare kinds without asking a null value for
    // its type.
    return value.IsNull() ? TypeKind::Void : value.Type().Kind();
}

// The index of an element in an array.
int IndexOf(const UnionValue& key) {
    const int index = key.ToInt32();
    if (index < 0) throw IndexOutOfRangeException();
    return index;
}

}  // namespace

// Takes any value without checking its type. ToUnionValue is the variant that lets only native
// ones through.
UnionValue UnionValue::Create(Varnis::Value value, Text desc) {
    UnionValue result;
    result.value_ = std::move(value);
    result.desc_ = std::move(desc);
    return result;
}

UnionValue UnionValue::ToUnionValue(const Varnis::Value& value) {
    // A value of another type is not an error here but becomes a null UnionValue.
    return IsNativeObj(value) ? Create(value) : UnionValue();
}

UnionValue UnionValue::NewMap() {
    return Create(MakeRef<UnionValueMap>());
}

UnionValue UnionValue::NewArray() {
    return Create(MakeRef<UnionValueArray>());
}

// ---- What it holds

bool UnionValue::IsIntegerType(const TypeInfo& type) {
    switch (type.Kind()) {
        case TypeKind::U8:
        case TypeKind::S8:
        case TypeKind::U16:
        case TypeKind::S16:
        case TypeKind::U32:
        case TypeKind::S32:
        case TypeKind::U64:
        case TypeKind::S64:
        // Decimal counts as an integer here, but IsNativeType leaves it out, so ToUnionValue turns
        // a Decimal into null.
        case TypeKind::Decimal:
            return true;
        default:
            return false;
    }
}

bool UnionValue::IsNativeType(const TypeInfo& type) {
    switch (type.Kind()) {
        case TypeKind::Bool:
        case TypeKind::F32:
        case TypeKind::F64:
        case TypeKind::Char:
        case TypeKind::Text:
        case TypeKind::DateTime:
        case TypeKind::TimeSpan:
        case TypeKind::Enum:
            return true;
        case TypeKind::Array:
            // Of the arrays, only a block of bytes is native.
            return IsByteBlock(type);
        default:
            return IsIntegerType(type) && type.Kind() != TypeKind::Decimal;
    }
}

bool UnionValue::IsNativeObj(const Varnis::Value& value) {
    return value.IsNull() || IsNativeType(value.Type());
}

bool UnionValue::IsInteger() const {
    return !IsNull() && IsIntegerType(value_.Type());
}

bool UnionValue::IsBoolean() const {
    return KindOf(value_) == TypeKind::Bool;
}

bool UnionValue::IsFloat() const {
    const TypeKind kind = KindOf(value_);
    return kind == TypeKind::F32 || kind == TypeKind::F64;
}

bool UnionValue::IsEnum() const {
    return KindOf(value_) == TypeKind::Enum;
}

bool UnionValue::IsString() const {
    return KindOf(value_) == TypeKind::Text;
}

bool UnionValue::IsBinary() const {
    return !IsNull() && IsByteBlock(value_.Type());
}

bool UnionValue::IsDateTime() const {
    return KindOf(value_) == TypeKind::DateTime;
}

bool UnionValue::IsTimeSpan() const {
    return KindOf(value_) == TypeKind::TimeSpan;
}

UnionValue::InnerType UnionValue::InnerTypeCode() const {
    // The first match decides. Null has to come first, because it has no type to examine.
    if (IsNull()) return InnerType::Null;
    if (IsMap()) return InnerType::UnionValueMap;
    if (IsArray()) return InnerType::UnionValueArray;
    if (IsExternal()) return InnerType::External;
    if (IsInteger()) return InnerType::Integer;
    if (IsBoolean()) return InnerType::Boolean;
    if (IsFloat()) return InnerType::Float;
    if (IsEnum()) return InnerType::Enum;
    if (IsString()) return InnerType::String;
    if (IsBinary()) return InnerType::Binary;
    if (IsDateTime()) return InnerType::DateTime;
    if (IsTimeSpan()) return InnerType::TimeSpan;
    throw Exception("What the fuck?");
}

// ---- Elements

Ref<UnionValueMap> UnionValue::Map() const {
    return ObjectOf<UnionValueMap>(value_);
}

Ref<UnionValueArray> UnionValue::Arr() const {
    return ObjectOf<UnionValueArray>(value_);
}

int UnionValue::ElementCount() const {
    if (const Ref<UnionValueMap> map = Map()) return map->Count();
    if (const Ref<UnionValueArray> array = Arr()) return array->Count();
    return 0;
}

// The default is returned for a null key, a key the map lacks, an index past the end, a key that
// is no integer on an array, and a value without elements. A negative index throws. An element
// that exists but is null is returned as it is.
UnionValue UnionValue::GetElement(const UnionValue& key, const UnionValue& defaultValue) const {
    if (key.IsNull()) return defaultValue;
    if (const Ref<UnionValueMap> map = Map()) {
        const UnionValue* const value = map->Find(key);
        return value != nullptr ? *value : defaultValue;
    }
    const Ref<UnionValueArray> array = Arr();
    if (!array || !key.IsInteger()) return defaultValue;
    const int index = IndexOf(key);
    return index < array->Count() ? (*array)[index] : defaultValue;
}

// Can be const because it changes the container that value_ refers to, not value_ itself. On a
// value that is neither map nor array, and for an array key that is no integer, it does nothing.
void UnionValue::SetElement(const UnionValue& key, const UnionValue& value) const {
    if (const Ref<UnionValueMap> map = Map()) {
        map->Put(key, value);
        return;
    }
    const Ref<UnionValueArray> array = Arr();
    if (!array || !key.IsInteger()) return;
    // An index past the end makes the array grow. With 2 elements and index 5, nulls go to 2, 3
    // and 4, and the value lands at 5.
    const int index = IndexOf(key);
    if (index < array->Count()) {
        (*array)[index] = value;
    } else {
        while (array->Count() < index) array->Add({});
        array->Add(value);
    }
}

bool UnionValue::ContainsValue(const UnionValue& value) const {
    // The walk stops at the first equal element and then returns false, hence the negation. A
    // value without elements gives true, and so contains nothing.
    return !TrueForEachElement(
        [&](const UnionValue&, const UnionValue& element) { return element != value; });
}

void UnionValue::ForEachElement(const ElementAction& action) const {
    TrueForEachElement([&](const UnionValue& key, const UnionValue& value) {
        action(key, value);
        return true;
    });
}

bool UnionValue::TrueForEachElement(const ElementPredicate& predicate) const {
    if (const Ref<UnionValueMap> map = Map()) {
        for (const auto& [key, value] : *map)
            if (!predicate(key, value)) return false;
    } else if (const Ref<UnionValueArray> array = Arr()) {
        // The count is read again in each round and the predicate gets a copy of the element, so
        // it may change the array during the walk.
        for (int i = 0; i < array->Count(); ++i)
            if (!predicate(i, UnionValue((*array)[i]))) return false;
    }
    return true;
}

// Keys count up from startIndex: with 1, the array [a, b] becomes {1: a, 2: b}. Anything but an
// array gives null.
UnionValue UnionValue::TryArrayToMap(std::int64_t startIndex) const {
    const Ref<UnionValueArray> array = Arr();
    if (!array) return {};
    const auto map = MakeRef<UnionValueMap>(array->Count());
    for (const UnionValue& element : *array) map->Put(startIndex++, element);
    return Create(map);
}

// Without `force`, the keys must be startIndex, startIndex + 1 and so on, in the order of the map,
// or the result is null. With it, gaps are filled with nulls and keys that are not primitive are
// left out. For startIndex 1 and the map {1: a, 3: c}, `force` gives [a, null, c].
UnionValue UnionValue::TryMapToArray(bool force, int startIndex, bool removeEmptyEnd) const {
    const Ref<UnionValueMap> map = Map();
    if (!map) return {};
    const auto array = MakeRef<UnionValueArray>(map->Count());
    int position = startIndex;
    for (const auto& [key, value] : *map) {
        if (!key.IsPrimitive()) {
            if (force) continue;
            return {};
        }
        // A double, because a key may lie far beyond every index. As an int it could become a valid index.
        const double index = std::nearbyint(key.ToDouble());
        if (!force && index != position) return {};
        // The padding stops one short of MaxConvertArraySize, which leaves room for the value
        // itself. This keeps one huge key from filling the memory.
        for (; index != position && position + 1 < MaxConvertArraySize; ++position) array->Add({});
        array->Add(value);
        // The limit applies to the position, which starts at startIndex, and the entries after it
        // are dropped.
        if (++position == MaxConvertArraySize) break;
    }
    // This also removes nulls that were values in the map, not only those put in as padding.
    while (removeEmptyEnd && array->Count() > 0 && (*array)[array->Count() - 1].IsNull())
        array->RemoveAt(array->Count() - 1);
    return Create(array);
}

bool UnionValue::TryFloatToInt(UnionValue& ret) const {
    // Cleared first, so a failure leaves null in `ret`. For that reason `ret` must not be the very
    // value that is being converted.
    ret = {};
    if (!IsFloat()) return false;
    const double number = ToDouble();
    // A small tolerance absorbs rounding errors: 3.000004 passes and becomes 3, while 3.5 is
    // refused.
    if (std::abs(number - TruncateTo<std::int32_t>(number)) > 0.00001) return false;
    ret = ToInt32();
    return true;
}

// ---- Readings

std::int64_t UnionValue::ToInt64() const {
    return IsNull() ? 0 : ConvertTo<std::int64_t>(value_);
}

std::uint64_t UnionValue::ToUInt64() const {
    if (const std::optional<std::int64_t> integer = value_.Integer()) {
        // The bits are kept, so a signed -1 becomes the largest 64-bit number.
        return static_cast<std::uint64_t>(*integer);
    }
    if (!IsFloat()) return IsNull() ? 0 : ConvertTo<std::uint64_t>(value_);
    // Even a double is read as a float here, which keeps only about 7 digits.
    const float number = ToSingle();
    // C++ leaves the cast of a negative float to an unsigned type undefined. Going through the
    // signed type makes it wrap: -2.0 gives 18446744073709551614.
    return number < 0 ? static_cast<std::uint64_t>(TruncateTo<std::int64_t>(number))
                      : TruncateTo<std::uint64_t>(number);
}

double UnionValue::ToDouble() const {
    return IsNull() ? 0 : ConvertTo<double>(value_);
}

bool UnionValue::ToBoolean() const {
    // Null is an error here, unlike in the readings of numbers, where it counts as 0.
    if (IsNull()) throw NullReferenceException();
    return value_.As<bool>();
}

std::string UnionValue::ToString() const {
    return IsNull() ? "null" : value_.ToString();
}

// Accepts a date, a text to parse, or a map with the six parts under their names. Everything else,
// null included, gives a default DateTime.
DateTime UnionValue::ToDateTime() const {
    if (IsDateTime()) return value_.As<DateTime>();
    if (IsString()) return DateTime::Parse(value_.As<std::string>());
    if (!IsMap()) return {};
    const auto part = [&](const char* name) { return GetElement(name).ToInt32(); };
    return {part("Year"), part("Month"), part("Day"), part("Hour"), part("Minute"), part("Second")};
}

TimeSpan UnionValue::ToTimeSpan() const {
    if (IsNull()) throw NullReferenceException();
    return value_.As<TimeSpan>();
}

Ref<Array<std::uint8_t>> UnionValue::ToBinary() const {
    return value_.As<Ref<Array<std::uint8_t>>>();
}

// A held enum is returned whatever desc_ says. Otherwise desc_ must name an enum type, and the
// text of the value is parsed as one of its members. An empty desc_, an unknown name and a type
// that is no enum each throw.
Varnis::Value UnionValue::ToEnum() const {
    if (IsEnum()) return value_;
    if (desc_.IsNullOrEmpty()) throw InvalidCastException();
    const TypeInfo* const type = ReflectionUtil::GetDataType(desc_);
    if (type == nullptr || type->Kind() != TypeKind::Enum) throw ArgumentException();
    return ParseEnum(*type, ToString());
}

Varnis::Value UnionValue::ToType(const TypeInfo& type) const {
    if (type == TypeOf<UnionValue>()) return *this;
    if (IsByteBlock(type)) return ToBinary();
    // A value that already fits is passed on unchanged, so the cases below see only real
    // conversions and null. Null has no type to test; it becomes 0 for the integer types, "null"
    // for a text, and an exception for a bool.
    if (!IsNull() && type.IsAssignableFrom(value_.Type())) return value_;
    switch (type.Kind()) {
        case TypeKind::Enum:
            return ParseEnum(type, ToString());
        case TypeKind::Bool:
            return ToBoolean();
        case TypeKind::Char:
            return static_cast<char16_t>(ToInt64());
        case TypeKind::U8:
            // The narrow integer types keep just the low bits: 300 becomes 44 as U8.
            return static_cast<std::uint8_t>(ToInt64());
        case TypeKind::S8:
            return static_cast<std::int8_t>(ToInt64());
        case TypeKind::U16:
            return static_cast<std::uint16_t>(ToInt64());
        case TypeKind::S16:
            return static_cast<std::int16_t>(ToInt64());
        case TypeKind::U32:
            return static_cast<std::uint32_t>(ToInt64());
        case TypeKind::S32:
            return ToInt32();
        case TypeKind::U64:
            return ToUInt64();
        case TypeKind::S64:
            return ToInt64();
        case TypeKind::F32:
            return ToSingle();
        case TypeKind::F64:
            return ToDouble();
        case TypeKind::Decimal:
            // The fraction of a float is lost on the way through an integer. A held Decimal does
            // not come here, since it was returned above.
            return Decimal(ToInt64());
        case TypeKind::DateTime:
            return ToDateTime();
        case TypeKind::Text:
            return ToString();
        default:
            // No conversion is known, so the result is this UnionValue and not an object of the
            // requested type. Callers have to be ready for that.
            return *this;
    }
}

// ---- Comparing

namespace {

bool AreDeeplyEqual(const UnionValue& a, const UnionValue& b, int depth) {
    // The limit turns endless recursion, as with a container that contains itself, into an
    // exception before the stack runs out. DeepEquals starts the count at 1.
    if (depth > DepthLimit) throw InvalidOperationException(NestingOverflow());
    const auto areEqual = [depth](const UnionValue& left, const UnionValue& right) {
        return AreDeeplyEqual(left, right, depth + 1);
    };
    const Ref<UnionValueMap> map = a.Map();
    const Ref<UnionValueMap> otherMap = b.Map();
    if (map && otherMap) {
        // Entries are compared pairwise in the order of iteration, so maps with the same entries
        // in a different order are not equal.
        return std::ranges::equal(*map, *otherMap, [&](const auto& left, const auto& right) {
            return areEqual(left.key, right.key) && areEqual(left.value, right.value);
        });
    }
    const Ref<UnionValueArray> array = a.Arr();
    const Ref<UnionValueArray> otherArray = b.Arr();
    if (array && otherArray) return std::ranges::equal(array->AsSpan(), otherArray->AsSpan(), areEqual);
    // Reached for plain values and for mixed pairs, such as a map and an array.
    return a == b;
}

}  // namespace

bool UnionValue::DeepEquals(const UnionValue& other) const {
    return AreDeeplyEqual(*this, other, 1);
}

// Primitives are compared as doubles, so two large integers that round to the same double count as
// equal. Enums are compared by number and must be of one type, or an ArgumentException is thrown.
// All other pairs are compared by their texts, character code by character code and not in the
// order of a language.
int UnionValue::CompareTo(const UnionValue& other) const {
    // Generic because it receives the results of <=> as well as the int from a text comparison.
    // All of them can be tested against 0.
    const auto sign = [](auto order) { return order < 0 ? -1 : order > 0 ? 1 : 0; };
    if (IsPrimitive() && other.IsPrimitive()) {
        const double a = ToDouble();
        const double b = other.ToDouble();
        // Not-a-number comes first and equals itself.
        if (std::isnan(a) || std::isnan(b)) return std::isnan(b) - std::isnan(a);
        return sign(a <=> b);
    }
    if (IsEnum() && other.IsEnum()) {
        if (value_.Type() != other.value_.Type()) throw ArgumentException();
        return sign(*value_.Integer() <=> *other.value_.Integer());
    }
    return sign(ToString().compare(other.ToString()));
}

std::size_t UnionValue::Hash() const {
    // The product is formed before the xor. Since desc_ enters the hash, an equality used with it
    // must tell values with different desc_ apart.
    return value_.Hash() * 397 ^ std::hash<Text>()(desc_);
}

}  // namespace Varnis
