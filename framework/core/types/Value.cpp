/*
 * Stores a value in a variant and answers questions about it by visiting the alternative it holds.
 * Enum members are kept as a type and a number, objects by reference, and other described content
 * as a box with a type and a shared pointer. Equality and hashing follow the same rules: structs
 * count by their fields, other boxes by identity. The factory functions turn null pointers into
 * the empty value, so that visitors can dereference references and boxes.
 */
#include "framework/core/types/Value.h"

#include <algorithm>
#include <cmath>
#include <concepts>

#include "framework/core/collections/KeyHash.h"
#include "framework/core/types/ITextual.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/Utf16.h"

namespace Varnis {

namespace {

// Joins lambdas into one overload set for std::visit. A lambda for an exact type wins over a
// generic one, which takes the alternatives that are left.
template <class... Cases>
struct Match : Cases... {
    using Cases::operator()...;
};
template <class... Cases>
Match(Cases...) -> Match<Cases...>;

// Not-a-number equals itself, so that a field that holds it has not changed when it is set again.
template <class T>
bool AreEqual(const T& a, const T& b) {
    if constexpr (std::floating_point<T>) {
        if (std::isnan(a) && std::isnan(b)) return true;
    }
    return a == b;
}

template <class T>
std::size_t HashOf(const T& value) {
    if constexpr (std::floating_point<T>) {
        // Not-a-number has many bit patterns, but all of them are equal here.
        if (std::isnan(value)) return 1;
    }
    // Zero and minus zero are equal, and std::hash gives equal numbers the same hash.
    return std::hash<T>()(value);
}

// Both boxes must be of the same type, because the fields of `a` also read the content of `b`.
bool FieldsAreEqual(const Value::Box& a, const Value::Box& b) {
    const auto& fields = a.Type->Fields();
    return std::all_of(fields.begin(), fields.end(), [&](const FieldInfo* field) {
        return field->Get(a.Content.get()) == field->Get(b.Content.get());
    });
}

std::string MemberText(const Value::EnumNumber& value) {
    const EnumMember* member = value.Type->MemberOf(value.Number);
    if (member != nullptr) return std::string(member->Name);
    // The number is kept signed, so a large member of an unsigned 64-bit enum looks negative: -1
    // is written as 18446744073709551615.
    const bool isUnsigned = value.Type->Underlying().Kind() == TypeKind::U64;
    return isUnsigned ? ToText(static_cast<std::uint64_t>(value.Number)) : ToText(value.Number);
}

}  // namespace

// A copied box shares its content, so a change made through one copy shows in the other.
Value::Value(const Value& other) : content_(other.content_) {}
Value::Value(Value&& other) noexcept : content_(std::move(other.content_)) {}
Value& Value::operator=(const Value& other) {
    content_ = other.content_;
    return *this;
}
Value& Value::operator=(Value&& other) noexcept {
    content_ = std::move(other.content_);
    return *this;
}

Value Value::OfEnum(const TypeInfo& type, std::int64_t number) {
    Value value;
    value.content_.emplace<EnumNumber>(EnumNumber{&type, number});
    return value;
}

Value Value::OfBox(const TypeInfo& type, std::shared_ptr<void> content) {
    Value value;
    if (content != nullptr) value.content_.emplace<Box>(Box{&type, std::move(content)});
    return value;
}

Value Value::OfObject(Ref<Object> object) {
    Value value;
    if (object != nullptr) value.content_.emplace<Ref<Object>>(std::move(object));
    return value;
}

Value Value::OfNew(Object* object) {
    return OfObject(std::shared_ptr<Object>(object));
}

// The cast from void adjusts nothing, so `create` must return what was a pointer to Object before
// it became void.
Value Value::OfNew(std::shared_ptr<void> (*create)()) {
    return OfObject(std::static_pointer_cast<Object>(create()));
}

void ThrowInvalidCast() {
    throw InvalidCastException();
}

// Types are compared by address, so an equal description elsewhere does not match. The result
// points into `value` and is valid only until that changes or ends.
const std::shared_ptr<void>* ContentOf(const Value& value, const TypeInfo& type) {
    const auto* held = std::get_if<Value::Box>(&value.Get());
    return held != nullptr && held->Type == &type ? &held->Content : nullptr;
}

Value PlaceOf<Text>::Box(const Text& value) {
    return value.IsNull() ? Value() : PlaceOf<std::string>::Box(value.Str());
}

// An empty value is accepted as null text. For other content the result is false and `place` stays
// unchanged.
bool PlaceOf<Text>::Unbox(const Value& value, Text& place) {
    const std::string* held = std::get_if<std::string>(&value.Get());
    if (held != nullptr)
        place = *held;
    else if (value.IsNull())
        place = nullptr;
    return held != nullptr || value.IsNull();
}

const TypeInfo& Value::Type() const {
    return std::visit(Match{[](std::monostate) -> const TypeInfo& { throw NullReferenceException(); },
                            [](const EnumNumber& value) -> const TypeInfo& { return *value.Type; },
                            [](const Ref<Object>& value) -> const TypeInfo& { return value->GetType(); },
                            [](const Box& value) -> const TypeInfo& { return *value.Type; },
                            []<class T>(const T&) -> const TypeInfo& { return TypeOf<T>(); }},
                      content_);
}

std::optional<std::int64_t> Value::Integer() const noexcept {
    return std::visit(
        []<class T>(const T& value) -> std::optional<std::int64_t> {
            // Characters count as integers, but bool does not: u'A' gives 65. An unsigned 64-bit
            // number above the signed range wraps, so 18446744073709551615 becomes -1.
            if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>)
                return static_cast<std::int64_t>(value);
            if constexpr (std::is_same_v<T, EnumNumber>) return value.Number;
            return std::nullopt;
        },
        content_);
}

Object* Value::AsObject() const noexcept {
    const auto* held = std::get_if<Ref<Object>>(&content_);
    return held != nullptr ? held->Get() : nullptr;
}

Ref<Object> Value::TakeObject() noexcept {
    auto* held = std::get_if<Ref<Object>>(&content_);
    if (held == nullptr) return nullptr;
    Ref<Object> object = std::move(*held);
    // A moved-from variant keeps its alternative. Without this reset the value would still count
    // as an object instead of being empty.
    content_.emplace<std::monostate>();
    return object;
}

// Null for content stored directly, such as numbers and text. The pointer owns nothing, so the
// value or another owner must outlive its use.
void* Value::Address() const noexcept {
    if (const auto* held = std::get_if<Box>(&content_)) return held->Content.get();
    return AsObject();
}

bool operator==(const Value& a, const Value& b) {
    // Different alternatives are never equal, even for the same number: a 32-bit 5 differs from a
    // 64-bit 5. The check also ensures that std::get below finds its type.
    if (a.content_.index() != b.content_.index()) return false;
    return std::visit(Match{[](std::monostate) { return true; },
                            [&](const Value::Box& left) {
                                const auto& right = std::get<Value::Box>(b.content_);
                                // For a box that is no struct, this is the only way to be equal.
                                if (left.Content == right.Content) return true;
                                return left.Type == right.Type && left.Type->Kind() == TypeKind::Struct &&
                                       FieldsAreEqual(left, right);
                            },
                            [&]<class T>(const T& left) { return AreEqual(left, std::get<T>(b.content_)); }},
                      a.content_);
}

std::size_t Value::Hash() const {
    // Mixes in the alternative, so that the same number in different widths usually hashes apart,
    // as equality also separates them.
    const std::size_t kind = content_.index() * 0x9E3779B97F4A7C15u;
    return kind ^
           std::visit(Match{[](std::monostate) { return std::size_t{0}; },
                            [](const EnumNumber& value) { return std::hash<std::int64_t>()(value.Number); },
                            [](const Box& value) {
                                // Hashes the address, since equality compares such boxes by
                                // identity.
                                if (value.Type->Kind() != TypeKind::Struct) {
                                    return std::hash<const void*>()(value.Content.get());
                                }
                                // The order of fields counts: hashes 3 and 5 give 3 * 31 + 5 = 98.
                                // A struct in use as a key must not change, since its hash would
                                // change with its fields.
                                std::size_t hash = 0;
                                for (const FieldInfo* field : value.Type->Fields()) {
                                    hash = hash * 31 + field->Get(value.Content.get()).Hash();
                                }
                                return hash;
                            },
                            [](const std::string& value) -> std::size_t { return KeyHash::OfText(value); },
                            [](const auto& value) { return HashOf(value); }},
                      content_);
}

std::string Value::ToString() const {
    return std::visit(
        Match{[](std::monostate) { return std::string(); }, [](const std::string& value) { return value; },
              [](const EnumNumber& value) { return MemberText(value); },
              [](const Ref<Object>& value) {
                  // The cast finds ITextual even where a class inherits it beside Object. Other
                  // objects show the full name of their type.
                  const auto* textual = dynamic_cast<const ITextual*>(value.Get());
                  return textual != nullptr ? textual->ToString() : value->GetType().FullName();
              },
              [](const Box& value) { return value.Type->FullName(); },
              [](char16_t value) {
                  return FromUtf16({&value, 1});
              },
              [](DateTime value) { return value.ToString(); },
              [](TimeSpan value) { return value.ToString(); },
              [](const auto& value) { return ToText(value); }},
        content_);
}

}  // namespace Varnis
