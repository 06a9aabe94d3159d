#include "framework/core/collections/Clone.h"

namespace Varnis {

const TypeInfo& TypeEntry<ICloneable>::Get() {
    static const auto& type = *new TypeInfo({.Kind = TypeKind::Interface, .FullName = "Varnis.ICloneable"});
    return type;
}

}  // namespace Varnis
