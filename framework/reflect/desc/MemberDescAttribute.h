#pragma once

#include <string>
#include <string_view>

#include "framework/core/types/DescAttribute.h"
#include "framework/reflect/dynamic/IDynamicTypeInfo.h"

namespace Varnis {

// A member with its caption, read and written without failing: what goes wrong is logged.
class MemberDescAttribute {
public:
    // `type` declares or inherits the member.
    MemberDescAttribute(const TypeInfo& type, const MemberInfo& member);

    // Null when there is none.
    const Ref<const DescAttribute>& Desc() const { return desc_; }
    const MemberInfo& DataField() const { return member_; }
    std::string_view Name() const { return member_.Name; }
    const TypeInfo& FieldType() const { return member_.Type(); }
    // How the factory that was current reaches the member; null when it does not.
    const Ref<const IDynamicMemberInfo>& DynamicField() const { return dynamicField_; }

    // Null when it fails.
    Value GetValue(const Value& owner) const;
    void SetValue(const Value& owner, const Value& value) const;

    // "Unit -> Speed;  - how fast it moves", for a method "Unit -> IsAlive(); ".
    std::string ToString() const;

    // By name.
    int CompareTo(const MemberDescAttribute& other) const;

private:
    // Only an object of the declaring class has the member where it is looked for.
    void Check(const Value& owner) const;

    const TypeInfo& declaringType_;
    const MemberInfo& member_;
    Ref<const DescAttribute> desc_;
    Ref<const IDynamicMemberInfo> dynamicField_;
};

}  // namespace Varnis
