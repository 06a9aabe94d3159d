#include "framework/core/types/Generated.h"

namespace Varnis {

const AttributeList& MakeMarks(std::initializer_list<const Attribute*> marks) {
    auto& list = *new AttributeList();
    for (const Attribute* mark : marks) list.emplace_back(std::shared_ptr<const Attribute>(mark));
    return list;
}

}  // namespace Varnis
