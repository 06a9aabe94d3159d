#include "framework/reflect/desc/TypeDescAttribute.h"

#include <algorithm>

#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/TextOrder.h"
#include "framework/reflect/desc/DescQueries.h"

namespace Varnis {

TypeDescAttribute::TypeDescAttribute(const TypeInfo& type)
    : desc_(PropertyUtil::GetDesc(type)), type_(&type) {}

std::string TypeDescAttribute::ToString() const {
    return desc_ != nullptr ? desc_->Desc.Str() : std::string(type_->Name());
}

int TypeDescAttribute::CompareTo(const TypeDescAttribute& other) const {
    return CompareText(type_->FullName(), other.type_->FullName());
}

Text TypeDescAttribute::GetDescText(const TypeInfo& type) {
    const auto desc = PropertyUtil::GetDesc(type);
    return desc != nullptr ? desc->Desc : "";
}

Text TypeDescAttribute::GetCatgoryName(const TypeInfo& type) {
    const auto desc = PropertyUtil::GetDesc(type);
    return desc != nullptr ? desc->Category : "";
}

namespace ReflectionUtil {

namespace {

std::vector<TypeDescAttribute> Describe(const std::vector<const TypeInfo*>& types, bool sort) {
    std::vector<TypeDescAttribute> described;
    for (const TypeInfo* type : types) {
        TypeDescAttribute one(*type);
        if (one.Desc() != nullptr) described.push_back(std::move(one));
    }
    if (sort) {
        std::sort(described.begin(), described.end(),
                  [](const auto& a, const auto& b) { return CompareText(a.ToString(), b.ToString()) < 0; });
    }
    return described;
}

}  // namespace

std::vector<TypeDescAttribute> GetNoneVirtualSubDescTypes(const TypeInfo& base, bool sort) {
    return Describe(GetNoneVirtualSubTypes(base), sort);
}

std::vector<TypeDescAttribute> GetNoneVirtualSubDescTypes(const Assembly& assembly, const TypeInfo& base,
                                                          bool sort) {
    return Describe(GetNoneVirtualSubTypes(assembly, base), sort);
}

}  // namespace ReflectionUtil

}  // namespace Varnis
