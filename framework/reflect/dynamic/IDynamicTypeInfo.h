#pragma once

#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

// Describes how data fills an object member by member. DynamicTypeFactory makes these descriptions.
namespace Varnis {

class IDynamicTypeInfo;

// A member that data may fill.
class IDynamicMemberInfo {
public:
    virtual ~IDynamicMemberInfo() = default;

    virtual const MemberInfo& Member() const = 0;
    virtual std::string_view Name() const = 0;
    // The declared type.
    virtual const TypeInfo& MemberType() const = 0;

    // Whether the declared type is itself filled member by member.
    virtual bool IsDynamicFieldType() const = 0;
    // The description of the declared type. Null if it has none.
    virtual Ref<const IDynamicTypeInfo> DynamicType() const = 0;

    virtual bool CanRead() const = 0;
    virtual bool CanWrite() const = 0;
    // Null for a member that cannot be read.
    virtual Value GetValue(const Value& owner) const = 0;
    // Does nothing to a member that cannot be written.
    virtual void SetValue(const Value& owner, const Value& value) const = 0;
};

// The same for a member whose kind is known.
template <class M>
class IDynamicMemberOf : public IDynamicMemberInfo {
public:
    virtual const M& Field() const = 0;
};
using IDynamicFieldInfo = IDynamicMemberOf<FieldInfo>;
using IDynamicPropertyInfo = IDynamicMemberOf<PropertyInfo>;
using IDynamicMethodInfo = IDynamicMemberOf<MethodInfo>;

template <class M>
using DynamicMembers = std::vector<Ref<const IDynamicMemberOf<M>>>;

// A type whose objects are made from data. An array type has a description too, but no members: asking for
// them raises NotSupportedException.
class IDynamicTypeInfo {
public:
    virtual ~IDynamicTypeInfo() = default;

    virtual const TypeInfo& DataType() const = 0;

    // Works like ReflectionUtil::CreateInstance. For an array the arguments are the lengths of its
    // dimensions.
    virtual Value CreateInstance(const std::vector<Value>& arguments = {}) const = 0;

    // The class's own members in declaration order, then those of its bases.
    virtual const DynamicMembers<FieldInfo>& GetFields() const = 0;
    virtual const DynamicMembers<PropertyInfo>& GetProperties() const = 0;
    virtual const DynamicMembers<MethodInfo>& GetMethods() const = 0;

    // Null for a name that data must not fill.
    virtual Ref<const IDynamicFieldInfo> GetField(std::string_view name) const = 0;
    virtual Ref<const IDynamicPropertyInfo> GetProperty(std::string_view name) const = 0;
    virtual Ref<const IDynamicMethodInfo> GetMethod(std::string_view name) const = 0;
};

}  // namespace Varnis
