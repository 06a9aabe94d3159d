#include "framework/core/types/DescAttribute.h"

#include "framework/core/types/PropertyExt.h"

namespace Varnis {

DescAttribute::DescAttribute(const char* desc, const char* category)
    : DescAttribute(Text(desc), Text(category)) {}

Text DescAttribute::GetDesc(const MemberInfo& member) {
    const auto desc = PropertyExt::GetAttribute<DescAttribute>(member, true);
    return desc != nullptr ? desc->Desc : Text(member.Name);
}

}  // namespace Varnis
