#pragma once

#include "framework/core/threading/Monitor.h"
#include "framework/reflect/dynamic/DynamicTypeFactory.h"

namespace Varnis {

// Data fills the public fields of classes and the properties marked for it; methods it does not call. Each
// type is described once.
class DefaultDynamicTypeFactory : public DynamicTypeFactory {
public:
    Ref<const IDynamicTypeInfo> GetTypeInfo(const TypeInfo& type) const override;

    Ref<const IDynamicFieldInfo> CreateFieldInfo(const FieldInfo& field) const override;
    Ref<const IDynamicPropertyInfo> CreatePropertyInfo(const PropertyInfo& property) const override;
    Ref<const IDynamicMethodInfo> CreateMethodInfo(const MethodInfo& method) const override;

private:
    mutable Monitor lock_;
    mutable HashMap<const TypeInfo*, Ref<const IDynamicTypeInfo>> types_;
};

}  // namespace Varnis
