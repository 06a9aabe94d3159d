#pragma once

#include <concepts>
#include <vector>

#include "framework/core/types/AttributeOf.h"

namespace Varnis {

// The classes of the elements that a list may hold.
class ListDescAttribute : public AttributeOf<ListDescAttribute> {
public:
    // An abstract class stands for the concrete ones below it. A class that comes up twice raises
    // DuplicateKeyException.
    template <std::same_as<TypeInfo>... Types>
    explicit ListDescAttribute(const Types&... types)
        : ListDescAttribute(std::vector<const TypeInfo*>{&types...}) {}
    explicit ListDescAttribute(const std::vector<const TypeInfo*>& types);

    // Those given, or the concrete classes that a place of this type can hold when none were.
    std::vector<const TypeInfo*> GetElementTypes(const TypeInfo& declaredType) const;

private:
    std::vector<const TypeInfo*> elementTypes_;
};

}  // namespace Varnis
