#pragma once

#include <string_view>

#include "framework/core/types/Decimal.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

// Finds the marks (attributes) of types, of their members and of the members of enumerations. `inherit` adds
// the marks of a type's bases. When the marks cannot be made, the error is logged and there are none.
namespace Varnis::PropertyExt {

AttributeList AttributesOf(const TypeInfo& type, bool inherit);
AttributeList AttributesOf(const MemberInfo& member, bool inherit);
AttributeList AttributesOf(const EnumMember& member, bool inherit);

namespace Detail {

template <class Member, class Accept>
AttributeList Select(const Member& member, bool inherit, Accept accept) {
    AttributeList attributes = AttributesOf(member, inherit);
    std::erase_if(attributes, [&](const auto& attribute) { return !accept(attribute->GetType()); });
    return attributes;
}

inline Ref<const Attribute> First(const AttributeList& attributes) {
    return attributes.empty() ? nullptr : attributes.front();
}

}  // namespace Detail

// All marks of `attributeType` or of a class derived from it, or all marks whose class has this short name.
template <class Member>
AttributeList GetAttributesByType(const Member& member, const TypeInfo& attributeType, bool inherit) {
    return Detail::Select(member, inherit,
                          [&](const TypeInfo& type) { return attributeType.IsAssignableFrom(type); });
}
template <class Member>
AttributeList GetAttributesByName(const Member& member, std::string_view name, bool inherit) {
    return Detail::Select(member, inherit, [&](const TypeInfo& type) { return type.Name() == name; });
}

// The first mark that the functions above would find, or null.
template <class Member>
Ref<const Attribute> GetAttributeByType(const Member& member, const TypeInfo& attributeType, bool inherit) {
    return Detail::First(GetAttributesByType(member, attributeType, inherit));
}
template <class Member>
Ref<const Attribute> GetAttributeByName(const Member& member, std::string_view name, bool inherit) {
    return Detail::First(GetAttributesByName(member, name, inherit));
}

// By the C++ type of the mark: GetAttribute<DescAttribute>(field, true).
template <class T, class Member>
std::vector<Ref<const T>> GetAttributes(const Member& member, bool inherit) {
    std::vector<Ref<const T>> attributes;
    for (const auto& attribute : AttributesOf(member, inherit)) {
        if (const auto found = attribute.template As<const T>()) attributes.push_back(found);
    }
    return attributes;
}
template <class T, class Member>
Ref<const T> GetAttribute(const Member& member, bool inherit) {
    const auto attributes = GetAttributes<T>(member, inherit);
    return attributes.empty() ? nullptr : attributes.front();
}
template <class T, class Member>
bool TryGetAttribute(const Member& member, Ref<const T>& attribute, bool inherit) {
    attribute = GetAttribute<T>(member, inherit);
    return attribute != nullptr;
}
template <class T, class Member>
bool TryGetAttributes(const Member& member, std::vector<Ref<const T>>& attributes, bool inherit) {
    attributes = GetAttributes<T>(member, inherit);
    return !attributes.empty();
}

// True for integers, floats and decimals.
bool IsNumberType(const TypeInfo& type);

// Reads a number of that type, as ReadTableNumber does, and adds `add` in decimal arithmetic. A text that is
// no number counts as 0. Null when `type` is no number type.
Value TextNumberAdd(const TypeInfo& type, std::string_view textValue, const Decimal& add);

}  // namespace Varnis::PropertyExt
