#pragma once

#include <string_view>

#include "framework/core/types/DescAttribute.h"
#include "framework/reflect/PropertyUtil.h"
#include "framework/reflect/marks/ListDescAttribute.h"

// The captions (DescAttribute) of types and members, and the values of enumerations by their captions.
namespace Varnis::PropertyUtil {

// The caption of a type, perhaps from a base class, or of a member. Null if there is none.
template <class Member>
Ref<const DescAttribute> GetDesc(const Member& member) {
    return GetAttribute<DescAttribute>(member, true);
}
inline Ref<const ListDescAttribute> GetListDesc(const MemberInfo& member) {
    return GetAttribute<ListDescAttribute>(member, true);
}

// The caption of the member with this value, or else the value's text.
Text GetEnumDescriptionText(const Value& value);

// The value whose member has exactly this caption; the smallest one if there are several. Without such a
// member the text is read by ParseEnum, where upper and lower case do not matter.
Value GetEnumFromDescription(const TypeInfo& type, std::string_view text);
// Only looks at captions; any other text raises an Exception.
template <class E>
E GetEnumFromDescription(std::string_view text);

// Puts the value of the member with this caption into `value`. False if there is none.
bool TryFindByDescription(const TypeInfo& type, std::string_view text, Value& value);

template <class E>
E GetEnumFromDescription(std::string_view text) {
    Value value;
    if (!TryFindByDescription(TypeOf<E>(), text, value))
        throw Exception("Can Not Found Enum With Desc:\"" + std::string(text) + "\"");
    return value.As<E>();
}

}  // namespace Varnis::PropertyUtil
