#include "framework/reflect/marks/DependOnPropertyAttribute.h"

#include <algorithm>
#include <string>

#include "framework/core/base/Exceptions.h"
#include "framework/reflect/PropertyUtil.h"

namespace Varnis {

namespace {

DependOnPropertyAttribute::List ConditionsOf(const MemberInfo& member) {
    return PropertyExt::GetAttributes<DependOnPropertyAttribute>(member, true);
}

// The public field or property that a condition of `member` names.
const MemberInfo& FindNamed(const TypeInfo& type, const MemberInfo& member, std::string_view name) {
    using namespace PropertyUtil;
    if (const FieldInfo* field = GetField(type, name, BindingFlags::Public, true)) return *field;
    if (const PropertyInfo* property = GetProperty(type, name, BindingFlags::Public, true)) return *property;
    throw Exception("Can not find MemberName '" + std::string(name) + "' in '" + std::string(member.Name) +
                    "' @" + type.FullName());
}

}  // namespace

bool DependOnPropertyAttribute::IsDepend(const MemberInfo& member, const Value& object) {
    return IsDepend(ConditionsOf(member), object);
}

bool DependOnPropertyAttribute::IsDepend(const List& conditions, const Value& object) {
    return std::all_of(conditions.begin(), conditions.end(), [&](const auto& condition) {
        return PropertyUtil::GetFieldOrPropertyOrMethodValue<bool>(object, condition->MemberName) ==
               condition->Expect;
    });
}

std::vector<const FieldInfo*> DependOnPropertyAttribute::ListDependFields(const TypeInfo& type,
                                                                          const MemberInfo& member) {
    std::vector<const FieldInfo*> fields;
    for (const auto& condition : ConditionsOf(member)) {
        const MemberInfo& named = FindNamed(type, member, condition->MemberName);
        if (named.Kind == MemberKind::Field) fields.push_back(static_cast<const FieldInfo*>(&named));
        const std::vector<const FieldInfo*> further = ListDependFields(type, named);
        fields.insert(fields.end(), further.begin(), further.end());
    }
    return fields;
}

bool DependOnPropertyAttribute::TryFindInDepend(const TypeInfo& type, const MemberInfo* member,
                                                std::string_view fieldName, const FieldInfo*& field) {
    field = nullptr;
    if (member == nullptr) return false;
    for (const auto& condition : ConditionsOf(*member)) {
        const MemberInfo& named = FindNamed(type, *member, condition->MemberName);
        if (named.Name == fieldName) {
            if (named.Kind != MemberKind::Field)
                throw Exception("Depend filed is not FieldInfo '" + std::string(member->Name) + "' @" +
                                type.FullName());
            field = static_cast<const FieldInfo*>(&named);
            return true;
        }
        if (TryFindInDepend(type, &named, fieldName, field)) return true;
    }
    return false;
}

}  // namespace Varnis
