#include "framework/reflect/desc/Catgorys.h"

#include <algorithm>
#include <exception>

#include "framework/core/base/ExceptionExt.h"

namespace Varnis {

Catgorys::Catgorys(const TypeInfo& baseType) : baseType_(baseType) {
    for (const TypeDescAttribute& type : ReflectionUtil::GetNoneVirtualSubDescTypes(baseType)) {
        try {
            catgorys_.TryAdd(type.Desc()->Category, {});
            catgorys_.Find(type.Desc()->Category)->push_back(type);
        } catch (const std::exception& error) {
            ExceptionExt::PrintStackTrace(error);
        }
    }
}

const Catgorys& Catgorys::GetCatgory(const TypeInfo& baseType) {
    static auto& made = *new HashMap<const TypeInfo*, Ref<const Catgorys>>();
    Ref<const Catgorys> found;
    made.TryGetOrCreate(&baseType, found, [&](const TypeInfo*) { return MakeRef<const Catgorys>(baseType); });
    return *found;
}

std::vector<std::string> Catgorys::CatgoryNames() const {
    std::vector<std::string> names;
    for (const auto& [name, types] : catgorys_) names.push_back(name.Str());
    return names;
}

const std::vector<TypeDescAttribute>* Catgorys::GetCatgoryTypes(std::string_view name) const {
    return catgorys_.Find(name);
}

const TypeDescAttribute* Catgorys::GetTypeDescAttribute(const TypeInfo& type) const {
    const TypeDescAttribute wanted(type);
    const auto* types = wanted.Desc() != nullptr ? catgorys_.Find(wanted.Desc()->Category) : nullptr;
    if (types == nullptr) return nullptr;
    const auto found = std::find_if(types->begin(), types->end(),
                                    [&](const TypeDescAttribute& one) { return one.DataType() == type; });
    return found != types->end() ? &*found : nullptr;
}

}  // namespace Varnis
