#pragma once

#include <string>
#include <string_view>

#include "framework/core/types/DescAttribute.h"
#include "framework/reflect/dynamic/IDynamicTypeInfo.h"

namespace Varnis {

// A member with its caption. Reading and writing never raise an error: failures are logged.
class MemberDescAttribute {
public:
    // `type` must declare or inherit the member.
    MemberDescAttribute(const TypeInfo& type, const MemberInfo& member);

    // Null if the member has no caption.
    const Ref<const DescAttribute>& Desc() const { return desc_; }
    const MemberInfo& DataField() const { return member_; }
    std::string_view Name() const { return member_.Name; }
    const TypeInfo& FieldType() const { return member_.Type(); }
    // How data reaches the member, by the DynamicTypeFactory that was current when this object was made. Null
    // if that factory does not describe the member.
    const Ref<const IDynamicMemberInfo>& DynamicField() const { return dynamicField_; }

    // Null if reading fails.
    Value GetValue(const Value& owner) const;
    void SetValue(const Value& owner, const Value& value) const;

    // "Unit -> Speed;  - how fast it moves", for a method "Unit -> IsAlive(); ".
    std::string ToString() const;

    // Compares the names.
    int CompareTo(const MemberDescAttribute& other) const;

private:
    // Raises InvalidCastException if `owner` has another class, because the member would be read from a wrong
    // address.
    void Check(const Value& owner) const;

    const TypeInfo& declaringType_;
    const MemberInfo& member_;
    Ref<const DescAttribute> desc_;
    Ref<const IDynamicMemberInfo> dynamicField_;
};

}  // namespace Varnis
