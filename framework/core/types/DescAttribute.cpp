#include "framework/core/types/DescAttribute.h"

namespace Varnis {

DescAttribute::DescAttribute(const char* desc, const char* category)
    : DescAttribute(Text(desc), Text(category)) {}

const TypeInfo& DescAttribute::GetType() const {
    return TypeOf<DescAttribute>();
}

const TypeInfo& TypeEntry<DescAttribute>::Get() {
    static const auto& type = *new TypeInfo({.FullName = "Varnis.DescAttribute", .Create = [] {
                                                 return Value(Ref<Object>(MakeRef<DescAttribute>()));
                                             }});
    return type;
}

}  // namespace Varnis
