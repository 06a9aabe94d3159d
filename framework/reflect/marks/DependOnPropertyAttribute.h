#pragma once

#include <string_view>
#include <utility>
#include <vector>

#include "framework/core/base/Text.h"
#include "framework/core/types/AttributeOf.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// A condition under which a member has a meaning: the member `MemberName` of the same object is a bool with
// the value `Expect`. A member may have several conditions, and all of them must hold.
class DependOnPropertyAttribute : public AttributeOf<DependOnPropertyAttribute> {
public:
    DependOnPropertyAttribute(Text memberName, bool expect)
        : MemberName(std::move(memberName)), Expect(expect) {}

    Text MemberName;
    bool Expect;

    using List = std::vector<Ref<const DependOnPropertyAttribute>>;

    // Whether the conditions hold for this object. A named member that is no bool counts as false.
    static bool IsDepend(const MemberInfo& member, const Value& object);
    static bool IsDepend(const List& conditions, const Value& object);

    // The fields that the conditions of a member name, each followed by those that its own conditions name.
    // If a condition names a property, only the conditions of that property are followed. A name that is
    // neither a field nor a property raises an Exception.
    static std::vector<const FieldInfo*> ListDependFields(const TypeInfo& type, const MemberInfo& member);

    // Looks for the field `fieldName` among those that `member` depends on. False for a null `member`. A
    // property of that name raises an Exception.
    static bool TryFindInDepend(const TypeInfo& type, const MemberInfo* member, std::string_view fieldName,
                                const FieldInfo*& field);
};

}  // namespace Varnis
