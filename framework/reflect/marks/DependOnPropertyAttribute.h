#pragma once

#include <string_view>
#include <utility>
#include <vector>

#include "framework/core/base/Text.h"
#include "framework/core/types/AttributeOf.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// A condition under which a member means something: another member of the same object, named here, is the
// truth value `Expect`. A member may have several, and all must hold.
class DependOnPropertyAttribute : public AttributeOf<DependOnPropertyAttribute> {
public:
    DependOnPropertyAttribute(Text memberName, bool expect)
        : MemberName(std::move(memberName)), Expect(expect) {}

    Text MemberName;
    bool Expect;

    using List = std::vector<Ref<const DependOnPropertyAttribute>>;

    // Whether the conditions hold for this object. A named member that is no truth value counts as false.
    static bool IsDepend(const MemberInfo& member, const Value& object);
    static bool IsDepend(const List& conditions, const Value& object);

    // The fields that the conditions of a member name, each followed by those that its own conditions name. A
    // property that is named stands only for its conditions. A condition on neither raises an Exception.
    static std::vector<const FieldInfo*> ListDependFields(const TypeInfo& type, const MemberInfo& member);

    // Looks for one of them; null does not depend on anything. A property of that name raises an Exception.
    static bool TryFindInDepend(const TypeInfo& type, const MemberInfo* member, std::string_view fieldName,
                                const FieldInfo*& field);
};

}  // namespace Varnis
