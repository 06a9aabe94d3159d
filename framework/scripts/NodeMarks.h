#pragma once

#include "framework/core/base/Text.h"
#include "framework/core/types/AttributeOf.h"

// Marks on event nodes and their fields, for tools.
namespace Varnis::EventTrigger {

// How a node is written: a text with markup, in which "{0}" stands for the first field of its own, "{1}" for
// the next one, and so on.
class ShownAttribute : public AttributeOf<ShownAttribute> {
public:
    explicit ShownAttribute(Text format) : Format(std::move(format)) {}

    Text Format;
};

// The text names another event of the same host.
class EventIDAttribute : public AttributeOf<EventIDAttribute> {};

// The text names a variable of this event. The value of the variable belongs to the family `varType`, such as
// IntegerValue.
class LocalVarIDAttribute : public AttributeOf<LocalVarIDAttribute> {
public:
    explicit LocalVarIDAttribute(const TypeInfo& varType) : VarType(varType) {}

    const TypeInfo& VarType;
};

// The text names such a variable of the host.
class EnvironmentVarIDAttribute : public AttributeOf<EnvironmentVarIDAttribute> {
public:
    explicit EnvironmentVarIDAttribute(const TypeInfo& varType) : VarType(varType) {}

    const TypeInfo& VarType;
};

}  // namespace Varnis::EventTrigger
