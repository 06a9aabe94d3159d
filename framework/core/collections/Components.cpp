#include "framework/core/collections/Components.h"

#include "framework/core/types/Value.h"

namespace Varnis {

Ref<Object> CreateObject(const TypeInfo& type) {
    const Value made = type.Create();
    if (made.AsObject() == nullptr) throw InvalidCastException();
    return made.As<Ref<Object>>();
}

}  // namespace Varnis
