#include "framework/reflect/desc/DescQueries.h"

#include "framework/core/types/EnumText.h"

namespace Varnis::PropertyUtil {

Text GetEnumDescriptionText(const Value& value) {
    const auto desc = GetEnumAttribute<DescAttribute>(value);
    return desc != nullptr ? desc->Desc : Text(value.ToString());
}

bool TryFindByDescription(const TypeInfo& type, std::string_view text, Value& value) {
    const EnumMember* found = nullptr;
    for (const EnumMember& member : type.Members()) {
        const auto desc = GetDesc(member);
        if (desc != nullptr && desc->Desc == text && (found == nullptr || member.Number < found->Number))
            found = &member;
    }
    if (found != nullptr) value = Value::OfEnum(type, found->Number);
    return found != nullptr;
}

Value GetEnumFromDescription(const TypeInfo& type, std::string_view text) {
    Value value;
    return TryFindByDescription(type, text, value) ? value : ParseEnum(type, text, true);
}

}  // namespace Varnis::PropertyUtil
