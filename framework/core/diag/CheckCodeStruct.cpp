#include "framework/core/diag/CheckCodeStruct.h"

#include <algorithm>

#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/Format.h"

namespace Varnis::CheckCode {

CheckCodeStruct::CheckCodeStruct(const TypeInfo& baseType, std::vector<const TypeInfo*> declears)
    : baseType_(&baseType), declaredTypes_(std::move(declears)) {
    for (const TypeInfo* type : ReflectionUtil::GetSubTypes(baseType)) {
        const auto look = [&](const MemberInfo& member) {
            if (!member.Has(FieldFlags::Private) && IsDeclaredType(member.Type()))
                structNodes_.push_back({type, &member});
        };
        for (const FieldInfo* field : type->Fields()) look(*field);
        for (const TypeInfo* declaring = type; declaring != nullptr; declaring = declaring->Base())
            for (const PropertyInfo& property : declaring->OwnProperties()) look(property);
    }
}

bool CheckCodeStruct::IsDeclaredType(const TypeInfo& type) const {
    return std::any_of(declaredTypes_.begin(), declaredTypes_.end(),
                       [&](const TypeInfo* declared) { return declared->IsAssignableFrom(type); });
}

std::string CheckCodeStruct::GenInfo() const {
    std::string info;
    for (const CodeStructNode& node : structNodes_) {
        info += Format("{0}\n\t{1} : {2}\n", node.OwnerType->FullName(), node.Member->Name,
                       node.MemberType().Name());
    }
    return info;
}

}  // namespace Varnis::CheckCode
