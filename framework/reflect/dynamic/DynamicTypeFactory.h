#pragma once

#include <functional>
#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/threading/Monitor.h"
#include "framework/core/types/AttributeOf.h"
#include "framework/reflect/dynamic/IDynamicTypeInfo.h"

namespace Varnis {

// Marks a property that data may fill like a public field.
class DynamicPropertyAttribute : public AttributeOf<DynamicPropertyAttribute> {};
// Mark methods that data may use like a public field: one that returns the value, and one that takes it.
class DynamicGetMethodAttribute : public AttributeOf<DynamicGetMethodAttribute> {};
class DynamicSetMethodAttribute : public AttributeOf<DynamicSetMethodAttribute> {};

// Decides which types and members data may fill, and how: the public fields of classes, and properties marked
// for it. This factory calls no methods, but derived factories may. Design tables, JSON with type names and
// event nodes use the current factory, from any thread.
class DynamicTypeFactory {
public:
    virtual ~DynamicTypeFactory() = default;

    // The current factory. Replace it only before data is loaded: types that an earlier factory has described
    // stay as they are.
    static DynamicTypeFactory& Instance();
    static void SetInstance(Ref<DynamicTypeFactory> factory);

    // True for classes, abstract ones included, but not for collections.
    virtual bool IsDynamicType(const TypeInfo& type) const;
    // Calls the one of the next three functions that fits the member. False for null.
    virtual bool IsDynamicMember(const MemberInfo* member) const;
    // True for public fields, and for properties and methods with the marks above.
    virtual bool IsDynamicField(const FieldInfo& field) const;
    virtual bool IsDynamicProperty(const PropertyInfo& property) const;
    virtual bool IsDynamicMethod(const MethodInfo& method) const;

    // Null for a type that is neither dynamic nor an array. Each class is described once.
    virtual Ref<const IDynamicTypeInfo> GetTypeInfo(const TypeInfo& type) const;

    // Null for members that this factory does not describe. It describes no methods.
    virtual Ref<const IDynamicFieldInfo> CreateFieldInfo(const FieldInfo& field) const;
    virtual Ref<const IDynamicPropertyInfo> CreatePropertyInfo(const PropertyInfo& property) const;
    virtual Ref<const IDynamicMethodInfo> CreateMethodInfo(const MethodInfo& method) const;
    // Calls the one of these three functions that fits the member.
    Ref<const IDynamicMemberInfo> CreateMemberInfo(const MemberInfo& member) const;

    template <class M>
    using MemberMap = HashMap<std::string_view, Ref<const IDynamicMemberOf<M>>>;

    // The public members that are dynamic, or for which `accept` returns true, by their names: the class's
    // own in declaration order, then inherited ones. Two members with the same name raise
    // DuplicateKeyException.
    MemberMap<FieldInfo> GetFields(const TypeInfo& type) const;
    MemberMap<FieldInfo> GetFields(const TypeInfo& type,
                                   const std::function<bool(const FieldInfo&)>& accept) const;
    MemberMap<PropertyInfo> GetProperties(const TypeInfo& type) const;
    MemberMap<PropertyInfo> GetProperties(const TypeInfo& type,
                                          const std::function<bool(const PropertyInfo&)>& accept) const;
    MemberMap<MethodInfo> GetMethods(const TypeInfo& type) const;
    MemberMap<MethodInfo> GetMethods(const TypeInfo& type,
                                     const std::function<bool(const MethodInfo&)>& accept) const;

private:
    mutable Monitor lock_;
    mutable HashMap<const TypeInfo*, Ref<const IDynamicTypeInfo>> types_;
};

}  // namespace Varnis
