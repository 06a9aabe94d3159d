#pragma once

#include "framework/core/types/AttributeOf.h"

// Marks for the fields of objects that functions change.
namespace Varnis {

// The text field gets the FuncID of the function that was applied to its object last.
class FuncKeyFieldAttribute : public AttributeOf<FuncKeyFieldAttribute> {};

// For editing tools: the text is the FuncID of the object that contains this one.
class OwnerFuncIDAttribute : public AttributeOf<OwnerFuncIDAttribute> {};

// For editing tools: functions for objects of type `elementType` fill the field.
class FillFromFuncIDAttribute : public AttributeOf<FillFromFuncIDAttribute> {
public:
    explicit FillFromFuncIDAttribute(const TypeInfo& elementType) : elementType_(elementType) {}

    const TypeInfo& ElementType() const { return elementType_; }

private:
    const TypeInfo& elementType_;
};

}  // namespace Varnis
