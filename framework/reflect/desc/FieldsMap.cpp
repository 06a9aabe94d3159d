#include "framework/reflect/desc/FieldsMap.h"

#include <algorithm>
#include <exception>

#include "framework/core/log/LazyLogger.h"
#include "framework/core/types/Convert.h"
#include "framework/reflect/PropertyUtil.h"

namespace Varnis {

namespace {

Log::Logger& ErrorLog() {
    static auto& log = *new Log::LazyLogger("FieldsMap");
    return log;
}

}  // namespace

FieldsMap::FieldsMap(const TypeInfo& objectType, const TypeInfo& fieldType,
                     const std::vector<const TypeInfo*>& compatibilityTypes)
    : objectType_(objectType), fieldType_(fieldType), compatibilityTypes_{&fieldType} {
    compatibilityTypes_.insert(compatibilityTypes_.end(), compatibilityTypes.begin(),
                               compatibilityTypes.end());
    const std::vector<const MemberInfo*> members = PropertyUtil::GetMembers(objectType);
    for (const MemberKind kind : {MemberKind::Field, MemberKind::Property, MemberKind::Method}) {
        for (const MemberInfo* member : members) {
            const auto found =
                std::find(compatibilityTypes_.begin(), compatibilityTypes_.end(), &member->Type());
            const bool takesValue = kind == MemberKind::Method && !member->CanRead();
            if (member->Kind != kind || takesValue || found == compatibilityTypes_.end()) continue;
            try {
                const auto desc = MakeRef<const MemberDescAttribute>(objectType, *member);
                fields_.Put(member->Name, desc);
                listFields_.push_back(desc);
            } catch (const std::exception& error) {
                ErrorLog().Error(error.what(), error);
            }
        }
    }
    std::stable_sort(listFields_.begin(), listFields_.end(),
                     [](const auto& a, const auto& b) { return a->CompareTo(*b) < 0; });
}

Value FieldsMap::GetValue(const Value& owner, std::string_view name) const {
    Value value;
    TryGetValue(owner, name, value);
    return value;
}

bool FieldsMap::TryGetValue(const Value& owner, std::string_view name, Value& value) const {
    const auto field = GetFieldDesc(name);
    value = field != nullptr ? field->GetValue(owner) : Value();
    return field != nullptr;
}

void FieldsMap::SetValue(const Value& owner, std::string_view name, const Value& value) const {
    const auto field = GetFieldDesc(name);
    Value converted;
    if (field != nullptr && TryConvert(value, field->FieldType(), converted))
        field->SetValue(owner, converted);
}

bool FieldsMap::TryConvert(const Value& value, const TypeInfo& type, Value& converted) {
    try {
        converted = Convert(value, type);
        return true;
    } catch (const std::exception& error) {
        ErrorLog().Error(error.what(), error);
        return false;
    }
}

FieldsType::FieldsType(const TypeInfo& objectType, const std::vector<Ref<const FieldsMap>>& maps)
    : objectType_(&objectType) {
    for (const auto& map : maps) maps_.Add(&map->FieldType(), map);
}

}  // namespace Varnis
