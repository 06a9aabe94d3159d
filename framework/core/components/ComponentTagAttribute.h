#pragma once

#include <string>

#include "framework/core/base/Ref.h"
#include "framework/core/types/AttributeOf.h"

namespace Varnis::Components {

// The mark that gives a component class, and the classes derived from it, the number by which both sides of a
// connection name it.
class ComponentTagAttribute : public AttributeOf<ComponentTagAttribute> {
public:
    // A negative tag raises ArgumentException.
    ComponentTagAttribute(int tag, std::string desc);

    int Tag() const { return tag_; }
    // A description for people.
    const std::string& Desc() const { return desc_; }

    // The mark of a class or else of its nearest base class that has one; null when none has.
    static Ref<const ComponentTagAttribute> Of(const TypeInfo& type);

private:
    int tag_;
    std::string desc_;
};

}  // namespace Varnis::Components
