#include "framework/core/collections/Components.h"

#include "framework/core/types/CreateInstance.h"

namespace Varnis {

Ref<Object> CreateObject(const TypeInfo& type) {
    const Value made = ReflectionUtil::CreateInstance(type);
    if (made.AsObject() == nullptr) throw InvalidCastException();
    return made.As<Ref<Object>>();
}

}  // namespace Varnis
