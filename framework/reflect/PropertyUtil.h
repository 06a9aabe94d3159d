#pragma once

#include <cstdint>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "framework/core/log/Logger.h"
#include "framework/core/types/PropertyExt.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

// The members of types, and their values in objects. Walks through whole graphs of objects: ObjectWalks.h.
namespace Varnis::PropertyUtil {

// Which members to take.
enum class BindingFlags : std::uint8_t { Public = 1, NonPublic = 2, All = 3 };

// With `recursionBase` those of all classes, the root class first; of several with one name the first counts.
// Without it the class's own, then the public ones of its bases, nearest first.
std::vector<const FieldInfo*> GetFields(const TypeInfo& type, BindingFlags flags, bool recursionBase);
std::vector<const PropertyInfo*> GetProperties(const TypeInfo& type, BindingFlags flags, bool recursionBase);

// That of the nearest class; null when there is none. Only `recursionBase` finds what a base hides.
const FieldInfo* GetField(const TypeInfo& type, std::string_view name, BindingFlags flags,
                          bool recursionBase);
const PropertyInfo* GetProperty(const TypeInfo& type, std::string_view name, BindingFlags flags,
                                bool recursionBase);

// In the order in which people read the names.
std::vector<const FieldInfo*> SortFields(std::vector<const FieldInfo*> fields);
std::vector<const PropertyInfo*> SortProperties(std::vector<const PropertyInfo*> properties);

// ---- Marks. What cannot be asked for is reported and counts as none.

using PropertyExt::GetAttribute;
using PropertyExt::GetAttributeByName;
using PropertyExt::GetAttributeByType;
using PropertyExt::TryGetAttribute;

// All public members: fields, properties and methods of the class, then those of its bases.
std::vector<const MemberInfo*> GetMembers(const TypeInfo& type);

// The public members of kind M (FieldInfo, PropertyInfo, MethodInfo, or MemberInfo for all) that carry a T,
// each with it.
template <class M, class T>
std::vector<std::pair<const M*, Ref<const T>>> GetMembersWithAttribute(const TypeInfo& type) {
    std::vector<std::pair<const M*, Ref<const T>>> found;
    for (const MemberInfo* member : GetMembers(type)) {
        if constexpr (!std::is_same_v<M, MemberInfo>) {
            if (member->Kind != M::OwnKind) continue;
        }
        Ref<const T> attribute;
        if (TryGetAttribute(*member, attribute, true))
            found.emplace_back(static_cast<const M*>(member), std::move(attribute));
    }
    return found;
}
template <class T>
std::vector<std::pair<const FieldInfo*, Ref<const T>>> GetFieldsWithAttribute(const TypeInfo& type) {
    return GetMembersWithAttribute<FieldInfo, T>(type);
}

// The mark on the member of an enumeration that has this value; null for a value that names no member.
template <class T>
Ref<const T> GetEnumAttribute(const Value& value) {
    const EnumMember* const member = value.Type().MemberOf(value.Integer().value());
    return member != nullptr ? GetAttribute<T>(*member, true) : nullptr;
}

// ---- Values

// Of the public field, or else the property, or else the method of that name. One that fails is logged and
// passed over; null when there is no other.
Value GetFieldOrPropertyOrMethodValue(const Value& object, std::string_view name);
// T's default when the value is no T.
template <class T>
T GetFieldOrPropertyOrMethodValue(const Value& object, std::string_view name) {
    const Value value = GetFieldOrPropertyOrMethodValue(object, name);
    return value.Is<T>() ? value.As<T>() : T();
}

// Of a field or a public property. Null for everything that cannot be read, null itself among it.
Value GetMemberValue(const MemberInfo* member, const Value& object);
// Does nothing to what cannot be written.
void SetMemberValue(const MemberInfo* member, const Value& object, const Value& value);

// Assigns the public fields of one object to another one of the same class; any other raises an Exception.
void CopyFieldsTo(const Value& source, const Value& destination);
// One of them. Does nothing when there is none of that name.
void CopyFieldTo(std::string_view fieldName, const Value& source, const Value& destination);

// For failures of members that their callers go on without.
Log::Logger& Log();

}  // namespace Varnis::PropertyUtil
