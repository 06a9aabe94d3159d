/*
 * Falls back on the member's name when the attribute lookup returns null, so callers need no
 * check.
 */
#include "framework/core/types/DescAttribute.h"

#include "framework/core/types/PropertyExt.h"

namespace Varnis {

Text DescAttribute::GetDesc(const MemberInfo& member) {
    const auto desc = PropertyExt::GetAttribute<DescAttribute>(member, true);
    return desc != nullptr ? desc->Desc : Text(member.Name);
}

}  // namespace Varnis
