#pragma once

#include <string_view>

#include "framework/core/types/DescAttribute.h"
#include "framework/reflect/PropertyUtil.h"
#include "framework/reflect/marks/ListDescAttribute.h"

// The captions of types and members, and the members of enumerations by their captions.
namespace Varnis::PropertyUtil {

// Of a type (its bases included) or a member; null when it has none.
template <class Member>
Ref<const DescAttribute> GetDesc(const Member& member) {
    return GetAttribute<DescAttribute>(member, true);
}
inline Ref<const ListDescAttribute> GetListDesc(const MemberInfo& member) {
    return GetAttribute<ListDescAttribute>(member, true);
}

// The caption of the member with this value, or else the value's text.
Text GetEnumDescriptionText(const Value& value);

// The value whose member has exactly this caption; of several the smallest. Otherwise the text is read as
// ParseEnum does, without regard to case.
Value GetEnumFromDescription(const TypeInfo& type, std::string_view text);
// Only by caption: any other text raises an Exception.
template <class E>
E GetEnumFromDescription(std::string_view text);

// The number of that member in `value`; false when no member has this caption.
bool TryFindByDescription(const TypeInfo& type, std::string_view text, Value& value);

template <class E>
E GetEnumFromDescription(std::string_view text) {
    Value value;
    if (!TryFindByDescription(TypeOf<E>(), text, value))
        throw Exception("Can Not Found Enum With Desc:\"" + std::string(text) + "\"");
    return value.As<E>();
}

}  // namespace Varnis::PropertyUtil
