#include "framework/reflect/dynamic/DefaultMemberInfo.h"

#include <utility>

#include "framework/reflect/dynamic/DynamicTypeFactory.h"

namespace Varnis {

LazyDynamicType::LazyDynamicType(const TypeInfo& type)
    : type_(type), isDynamic_(DynamicTypeFactory::Instance().IsDynamicType(type)) {}

Ref<const IDynamicTypeInfo> LazyDynamicType::Get() const {
    {
        const std::scoped_lock guard(lock_);
        if (isKnown_) return info_;
    }
    // The lock is not held here, because the factory has one of its own. If several threads come here at
    // once, the first result stays.
    Ref<const IDynamicTypeInfo> info = DynamicTypeFactory::Instance().GetTypeInfo(type_);
    const std::scoped_lock guard(lock_);
    if (!std::exchange(isKnown_, true)) info_ = std::move(info);
    return info_;
}

}  // namespace Varnis
