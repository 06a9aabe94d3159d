#pragma once

#include <functional>
#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/threading/Monitor.h"
#include "framework/core/types/AttributeOf.h"
#include "framework/reflect/dynamic/IDynamicTypeInfo.h"

namespace Varnis {

// Marks of members that data may fill besides the public fields: a property,
class DynamicPropertyAttribute : public AttributeOf<DynamicPropertyAttribute> {};
// a method that gives a value, and one that takes a value.
class DynamicGetMethodAttribute : public AttributeOf<DynamicGetMethodAttribute> {};
class DynamicSetMethodAttribute : public AttributeOf<DynamicSetMethodAttribute> {};

// Says which types and members data may fill, and how: the public fields of classes and the properties marked
// for it. Methods it does not call. Derived factories may say otherwise. Design tables, the type-tagged JSON
// and event nodes go by the current factory, from any thread.
class DynamicTypeFactory {
public:
    virtual ~DynamicTypeFactory() = default;

    // Another one takes the place of the first before data is loaded. What an earlier factory has described
    // stays as it is.
    static DynamicTypeFactory& Instance();
    static void SetInstance(Ref<DynamicTypeFactory> factory);

    // True for classes, abstract ones included, but not for collections.
    virtual bool IsDynamicType(const TypeInfo& type) const;
    // One of the three that follow; false for null.
    virtual bool IsDynamicMember(const MemberInfo* member) const;
    // True for public fields, and for properties and methods with the marks above.
    virtual bool IsDynamicField(const FieldInfo& field) const;
    virtual bool IsDynamicProperty(const PropertyInfo& property) const;
    virtual bool IsDynamicMethod(const MethodInfo& method) const;

    // Null for a type that is neither dynamic nor an array. Each type is described once.
    virtual Ref<const IDynamicTypeInfo> GetTypeInfo(const TypeInfo& type) const;

    // Null for members that this factory does not describe, as methods are here.
    virtual Ref<const IDynamicFieldInfo> CreateFieldInfo(const FieldInfo& field) const;
    virtual Ref<const IDynamicPropertyInfo> CreatePropertyInfo(const PropertyInfo& property) const;
    virtual Ref<const IDynamicMethodInfo> CreateMethodInfo(const MethodInfo& method) const;
    // The one of the three for the member's kind.
    Ref<const IDynamicMemberInfo> CreateMemberInfo(const MemberInfo& member) const;

    template <class M>
    using MemberMap = HashMap<std::string_view, Ref<const IDynamicMemberOf<M>>>;

    // The public members that are dynamic, or that `accept` takes, by their names: the class's own in
    // declaration order, then inherited ones. Two of one name raise DuplicateKeyException.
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
