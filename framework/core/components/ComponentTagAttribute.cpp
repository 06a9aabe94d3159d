#include "framework/core/components/ComponentTagAttribute.h"

#include <utility>

#include "framework/core/base/Exceptions.h"

namespace Varnis::Components {

ComponentTagAttribute::ComponentTagAttribute(int tag, std::string desc) : tag_(tag), desc_(std::move(desc)) {
    if (tag < 0) throw ArgumentException("tag must >= 0");
}

Ref<const ComponentTagAttribute> ComponentTagAttribute::Of(const TypeInfo& type) {
    for (const Ref<const Attribute>& attribute : type.Attributes(true)) {
        if (const auto tag = attribute.As<const ComponentTagAttribute>()) return tag;
    }
    return nullptr;
}

}  // namespace Varnis::Components
