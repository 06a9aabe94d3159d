#pragma once

#include <concepts>
#include <vector>

#include "framework/core/types/AttributeOf.h"

namespace Varnis {

// The classes that the elements of a list may have.
class ListDescAttribute : public AttributeOf<ListDescAttribute> {
public:
    // An abstract class stands for the concrete classes derived from it. A class that comes twice raises
    // DuplicateKeyException.
    template <std::same_as<TypeInfo>... Types>
    explicit ListDescAttribute(const Types&... types)
        : ListDescAttribute(std::vector<const TypeInfo*>{&types...}) {}
    explicit ListDescAttribute(const std::vector<const TypeInfo*>& types);

    // The given classes. If none were given, the concrete classes that can stand in a place of the declared
    // type.
    std::vector<const TypeInfo*> GetElementTypes(const TypeInfo& declaredType) const;

private:
    std::vector<const TypeInfo*> elementTypes_;
};

}  // namespace Varnis
