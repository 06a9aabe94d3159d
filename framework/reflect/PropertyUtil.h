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

// The members of types, and their values in objects. For walks through whole graphs of objects see
// ObjectWalks.h.
namespace Varnis::PropertyUtil {

// Which members to take.
enum class BindingFlags : std::uint8_t { Public = 1, NonPublic = 2, All = 3 };

// With `recursionBase`, the members of all classes, beginning with the root class; if several have the same
// name, the first one counts. Without it, the class's own members, then the public ones of its bases, nearest
// base first.
std::vector<const FieldInfo*> GetFields(const TypeInfo& type, BindingFlags flags, bool recursionBase);
std::vector<const PropertyInfo*> GetProperties(const TypeInfo& type, BindingFlags flags, bool recursionBase);

// The member of the nearest class that has it, or null. Private members of a base are only found with
// `recursionBase`.
const FieldInfo* GetField(const TypeInfo& type, std::string_view name, BindingFlags flags,
                          bool recursionBase);
const PropertyInfo* GetProperty(const TypeInfo& type, std::string_view name, BindingFlags flags,
                                bool recursionBase);

// Sorted by their names, as FieldComparer compares them.
std::vector<const FieldInfo*> SortFields(std::vector<const FieldInfo*> fields);
std::vector<const PropertyInfo*> SortProperties(std::vector<const PropertyInfo*> properties);

// ---- Marks. A mark that cannot be made is reported as an error and counts as none.

using PropertyExt::GetAttribute;
using PropertyExt::GetAttributeByName;
using PropertyExt::GetAttributeByType;
using PropertyExt::TryGetAttribute;

// All public members: fields, properties and methods of the class, then those of its bases.
std::vector<const MemberInfo*> GetMembers(const TypeInfo& type);

// The public members of kind M (FieldInfo, PropertyInfo, MethodInfo, or MemberInfo for all) that carry a mark
// T, each with its mark.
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

// The value of the public field with this name; if there is none, or if it fails, that of the property, then
// that of the method. Failures are logged. Null if none of them gives a value.
Value GetFieldOrPropertyOrMethodValue(const Value& object, std::string_view name);
// T's default if the value is no T.
template <class T>
T GetFieldOrPropertyOrMethodValue(const Value& object, std::string_view name) {
    const Value value = GetFieldOrPropertyOrMethodValue(object, name);
    return value.Is<T>() ? value.As<T>() : T();
}

// The value of a field or a public property. Null for other members, for a member that cannot be read, and
// for a null `member`.
Value GetMemberValue(const MemberInfo* member, const Value& object);
// Does nothing if the member cannot be written.
void SetMemberValue(const MemberInfo* member, const Value& object, const Value& value);

// Copies the public fields of one object to another one of the same class. Another class raises an Exception.
void CopyFieldsTo(const Value& source, const Value& destination);
// Copies one public field. Does nothing if there is none of that name.
void CopyFieldTo(std::string_view fieldName, const Value& source, const Value& destination);

// For errors of members after which the caller goes on.
Log::Logger& Log();

}  // namespace Varnis::PropertyUtil
