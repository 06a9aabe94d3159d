#include "framework/core/types/ITextual.h"

namespace Varnis {

const TypeInfo& TypeEntry<ITextual>::Get() {
    static const auto& type = *new TypeInfo({.Kind = TypeKind::Interface, .FullName = "Varnis.ITextual"});
    return type;
}

}  // namespace Varnis
