#include "framework/io/messages/PersistAttributes.h"

#include "framework/core/types/PropertyExt.h"

namespace Varnis::ORM {

bool PersistFieldAttribute::IsPersistenceStrategy(const MemberInfo& member, PersistStrategy strategy) {
    const auto attribute = PropertyExt::GetAttribute<PersistFieldAttribute>(member, true);
    return attribute != nullptr && attribute->Strategy == strategy;
}

}  // namespace Varnis::ORM
