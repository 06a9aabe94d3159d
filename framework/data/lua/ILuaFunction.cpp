#include "framework/data/lua/ILuaFunction.h"

namespace Varnis {

const TypeInfo& TypeEntry<ILuaFunction>::Get() {
    static const auto& type = *new TypeInfo({.FullName = "Varnis.ILuaFunction"});
    return type;
}

const TypeInfo& ILuaFunction::GetType() const {
    return TypeOf<ILuaFunction>();
}

}  // namespace Varnis
