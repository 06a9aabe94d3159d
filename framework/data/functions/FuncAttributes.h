#pragma once

#include "framework/core/types/AttributeOf.h"

// Marks on the fields of objects that functions apply to.
namespace Varnis {

// The text takes the FuncID of the function that was applied last.
class FuncKeyFieldAttribute : public AttributeOf<FuncKeyFieldAttribute> {};

// For editing tools: the text is the FuncID of the object that owns this one,
class OwnerFuncIDAttribute : public AttributeOf<OwnerFuncIDAttribute> {};

// and the field is filled from functions for objects of that type.
class FillFromFuncIDAttribute : public AttributeOf<FillFromFuncIDAttribute> {
public:
    explicit FillFromFuncIDAttribute(const TypeInfo& elementType) : elementType_(elementType) {}

    const TypeInfo& ElementType() const { return elementType_; }

private:
    const TypeInfo& elementType_;
};

}  // namespace Varnis
