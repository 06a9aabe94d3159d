/*
 * Defines which types count as a single value in a text and how they are read and written. A type
 * joins by having both a ReadValue and a TextOf overload; IsValue tests for this pair, and code
 * such as FieldWriter chooses the form of a field by it. Simple types are handled here or in the
 * source file, names of entities, layers and assets go to TextNames, and enums go through their
 * TypeInfo. ReadValue puts its result into the last argument, so that the type of the target
 * selects the overload.
 */
#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "framework/core/types/TypeInfo.h"
#include "platform/lockstep/behaviour/Blackboard.h"
#include "platform/lockstep/numbers/Bool32.h"
#include "platform/lockstep/numbers/FixedQuaternion.h"
#include "platform/lockstep/numbers/FixedVector2.h"
#include "simulation/model/records/FixedText.h"
#include "simulation/model/text/TextNames.h"

// Values that stand behind a name on its line. ReadValue raises FormatException, TextOf ArgumentException.
namespace Simulation {

void ReadValue(std::string_view text, const TextNames&, bool& value);
// Reads into a bool, since a Bool32 cannot bind to the bool reference of the other overload. If
// the text is refused, value keeps what it had.
inline void ReadValue(std::string_view text, const TextNames& names, Lockstep::Bool32& value) {
    bool flag = false;
    ReadValue(text, names, flag);
    value = flag;
}
void ReadValue(std::string_view text, const TextNames&, std::uint8_t& value);
void ReadValue(std::string_view text, const TextNames&, std::int32_t& value);
void ReadValue(std::string_view text, const TextNames&, Lockstep::Fixed& value);
void ReadValue(std::string_view text, const TextNames&, Lockstep::FixedVector2& value);
void ReadValue(std::string_view text, const TextNames&, Lockstep::FixedVector3& value);
void ReadValue(std::string_view text, const TextNames&, Lockstep::FixedQuaternion& value);
void ReadValue(std::string_view text, const TextNames&, std::string& value);              // between quotes
void ReadValue(std::string_view text, const TextNames&, Lockstep::BlackboardKey& value);  // between quotes
// "true" or "false", or one to three numbers. Texts know no entities.
void ReadValue(std::string_view text, const TextNames&, Lockstep::BlackboardValue& value);
inline void ReadValue(std::string_view text, const TextNames& names, MapEntityId& value) {
    value = names.Entity(text);
}
inline void ReadValue(std::string_view text, const TextNames& names, LayerMask& value) {
    value = names.LayersOf(text);
}
inline void ReadValue(std::string_view text, const TextNames& names, Lockstep::Layer3D& value) {
    value = names.LayerOf(text);
}
// T is passed on so that AssetOf can check the kind of the asset. An asset of another kind is
// refused, not just an unknown path.
template <class T>
void ReadValue(std::string_view text, const TextNames& names, Lockstep::AssetRef<T>& value) {
    value = names.AssetOf<T>(text);
}
std::int64_t ReadMember(std::string_view text, const Varnis::TypeInfo& enumeration);
// Takes any enum, by the names of its members. The constraint keeps this template away from types
// that are no enums.
template <class T>
requires std::is_enum_v<T>
void ReadValue(std::string_view text, const TextNames&, T& value) {
    value = static_cast<T>(ReadMember(text, Varnis::TypeOf<T>()));
}

std::string TextOf(const TextNames&, bool value);
// The cast picks the overload for bool; without it the function would call itself.
inline std::string TextOf(const TextNames& names, Lockstep::Bool32 value) {
    return TextOf(names, static_cast<bool>(value));
}
// std::to_string takes the byte as an int, so 65 gives "65" and not the letter A.
inline std::string TextOf(const TextNames&, std::uint8_t value) {
    return std::to_string(value);
}
inline std::string TextOf(const TextNames&, std::int32_t value) {
    return std::to_string(value);
}
inline std::string TextOf(const TextNames&, Lockstep::Fixed value) {
    return ToText(value);
}
std::string TextOf(const TextNames&, const Lockstep::FixedVector2& value);
std::string TextOf(const TextNames&, const Lockstep::FixedVector3& value);
std::string TextOf(const TextNames&, const Lockstep::FixedQuaternion& value);
std::string TextOf(const TextNames&, const std::string& value);
std::string TextOf(const TextNames&, const Lockstep::BlackboardKey& value);
std::string TextOf(const TextNames&, const Lockstep::BlackboardValue& value);
inline std::string TextOf(const TextNames& names, MapEntityId value) {
    return names.NameOf(value);
}
inline std::string TextOf(const TextNames& names, LayerMask value) {
    return names.NameOf(value);
}
inline std::string TextOf(const TextNames& names, Lockstep::Layer3D value) {
    return names.NameOf(value);
}
// Needs only the Id: the kind T is not part of the text and is checked again on reading.
template <class T>
std::string TextOf(const TextNames& names, Lockstep::AssetRef<T> value) {
    return names.NameOf(value.Id);
}
// The counterpart of ReadMember. A number that belongs to no member, such as a combination of
// flags without a name of its own, raises ArgumentException.
std::string MemberText(std::int64_t value, const Varnis::TypeInfo& enumeration);
template <class T>
requires std::is_enum_v<T> std::string TextOf(const TextNames&, T value) {
    return MemberText(static_cast<std::int64_t>(value), Varnis::TypeOf<T>());
}

// ReadValue takes its result by reference, so a type that merely converts to a value, such as
// std::int64_t, does not pass. Adding one of the two overloads without the other leaves a type
// outside, and FieldWriter then treats it as a record with fields.
template <class T>
concept IsValue = requires(const T& value, T& result, const TextNames& names) {
    ReadValue(std::string_view(), names, result);
    { TextOf(names, value) } -> std::same_as<std::string>;
};

// Lists of these values stand on one line, with commas between them. Vectors need a line each.
template <class T>
concept IsShortValue =
    IsValue<T> && !std::same_as<T, Lockstep::FixedVector2> && !std::same_as<T, Lockstep::FixedVector3> &&
    !std::same_as<T, Lockstep::FixedQuaternion>;

// A union: one of several members, in a prototype or by itself.
template <class T>
concept IsUnion = requires(T& value) {
    // The form in a prototype: it holds the tag of the member in use, which is compared with
    // MemberTag of the name of each field.
    value._field_used_;
}
|| requires(T& value) {
    value.Select(0);
};

// What a prototype calls the member of a union: its name in capitals.
std::string MemberTag(std::string_view name);

// The pieces between commas. A comma inside of quotes separates nothing.
std::vector<std::string_view> SplitList(std::string_view text);

}  // namespace Simulation
