#pragma once

#include "framework/core/base/Text.h"
#include "framework/core/types/AttributeOf.h"

// Marks on event nodes and their fields, for tools.
namespace Varnis::EventTrigger {

// How a node reads: a text with markup, in which "{0}" stands for its first own field, "{1}" for the next
// one.
class ShownAttribute : public AttributeOf<ShownAttribute> {
public:
    explicit ShownAttribute(Text format) : Format(std::move(format)) {}

    Text Format;
};

// The text names an event beside this one,
class EventIDAttribute : public AttributeOf<EventIDAttribute> {};

// a variable of this event whose value belongs to that family of values (IntegerValue),
class LocalVarIDAttribute : public AttributeOf<LocalVarIDAttribute> {
public:
    explicit LocalVarIDAttribute(const TypeInfo& varType) : VarType(varType) {}

    const TypeInfo& VarType;
};

// or such a variable of the environment.
class EnvironmentVarIDAttribute : public AttributeOf<EnvironmentVarIDAttribute> {
public:
    explicit EnvironmentVarIDAttribute(const TypeInfo& varType) : VarType(varType) {}

    const TypeInfo& VarType;
};

}  // namespace Varnis::EventTrigger
