#include "framework/reflect/marks/ListDescAttribute.h"

#include <algorithm>

#include "framework/core/base/Exceptions.h"
#include "framework/core/types/TypeRegistry.h"

namespace Varnis {

ListDescAttribute::ListDescAttribute(const std::vector<const TypeInfo*>& types) {
    const auto add = [this](const TypeInfo* type) {
        if (std::find(elementTypes_.begin(), elementTypes_.end(), type) != elementTypes_.end())
            throw DuplicateKeyException();
        elementTypes_.push_back(type);
    };
    for (const TypeInfo* type : types) {
        if (type->IsAbstract()) {
            for (const TypeInfo* concrete : ReflectionUtil::GetNoneVirtualSubTypes(*type)) add(concrete);
        } else {
            add(type);
        }
    }
}

std::vector<const TypeInfo*> ListDescAttribute::GetElementTypes(const TypeInfo& declaredType) const {
    return elementTypes_.empty() ? ReflectionUtil::GetNoneVirtualSubTypes(declaredType) : elementTypes_;
}

}  // namespace Varnis
