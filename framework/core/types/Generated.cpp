#include "framework/core/types/Generated.h"

#include "framework/core/types/DescAttribute.h"

namespace Varnis {

const AttributeList& MakeMarks(std::initializer_list<const Attribute*> marks) {
    auto& list = *new AttributeList();
    for (const Attribute* mark : marks) list.emplace_back(std::shared_ptr<const Attribute>(mark));
    return list;
}

const AttributeList& MakeCaption(const char* desc, const char* category) {
    return MakeMarks({new DescAttribute(desc, category)});
}

}  // namespace Varnis
