#include "framework/data/lua/ILuaAdapter.h"

namespace Varnis {

namespace {

Ref<ILuaAdapter>& Default() {
    static auto& adapter = *new Ref<ILuaAdapter>();
    return adapter;
}

}  // namespace

const Ref<ILuaAdapter>& ILuaAdapter::DefaultAdapter() {
    return Default();
}

void ILuaAdapter::SetDefaultAdapter(Ref<ILuaAdapter> adapter) {
    Default() = std::move(adapter);
}

std::optional<std::vector<std::uint8_t>> ILuaAdapter::GetOrLoadFileBytes(std::string_view) {
    throw NotSupportedException();
}

std::vector<const TypeInfo*> ILuaAdapter::GetInnerTypes() const {
    throw NotSupportedException();
}

}  // namespace Varnis
