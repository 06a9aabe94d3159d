/*
 * Keeps a table of value families, each with the type of its default value, and the maps through
 * which fields of host objects are found by name. The constructor enters the scalar families and
 * their arrays; the owner then adds its own families and classes. Lookups scan the table from the
 * front, so its order decides which family wins.
 */
#include "framework/scripts/ValueNameSpace.h"

#include <algorithm>

#include "framework/core/types/TypeRegistry.h"
#include "framework/scripts/ScalarValues.schema.h"

namespace Varnis::EventTrigger {

ValueNameSpace::ValueNameSpace() {
    // Each of these calls makes two entries, one for the value and one for its array, so the table
    // starts with eight.
    RegistValueType<Text>(TypeOf<Data::StringValue_NULL>());
    RegistValueType<std::int32_t>(TypeOf<Data::IntegerValue_VALUE>());
    RegistValueType<float>(TypeOf<Data::RealValue_VALUE>());
    RegistValueType<bool>(TypeOf<Data::BooleanValue_VALUE>());
}

// Inserts at the sorted place, which may move the other entries: pointers from GetBaseValueType
// and spans from DescTypes are no longer valid afterwards. A base type added again lands before
// its older entry, so lookups find the newer default.
void ValueNameSpace::Add(const TypeInfo& baseType, const TypeInfo& defaultType) {
    const auto place = std::ranges::lower_bound(
        types_, baseType.FullName(), {},
        [](const BaseTypeDefine& one) -> const std::string& { return one.BaseType.DataType().FullName(); });
    types_.insert(place, {TypeDescAttribute(baseType), &defaultType});
}

const ValueNameSpace::BaseTypeDefine* ValueNameSpace::GetBaseValueType(const TypeInfo& type) const {
    const auto found = std::ranges::find_if(
        types_, [&](const BaseTypeDefine& one) { return one.BaseType.DataType().IsAssignableFrom(type); });
    return found != types_.end() ? &*found : nullptr;
}

// Needs the very type of the family. A class derived from it gives null here, though
// GetBaseValueType would find its family.
Ref<Data::AbstractValue> ValueNameSpace::MakeDefault(const TypeInfo& baseType) const {
    const auto found = std::ranges::find_if(
        types_, [&](const BaseTypeDefine& one) { return one.BaseType.DataType() == baseType; });
    return found != types_.end() ? found->DefaultType->Create().As<Ref<Data::AbstractValue>>() : nullptr;
}

bool ValueNameSpace::IsAssignableType(const TypeInfo& type, const TypeInfo& baseType) {
    // A plus sign in a full name separates a nested class from the outer one, as in Outer+Inner.
    return type.Kind() == TypeKind::Class && !type.IsAbstract() && baseType.IsAssignableFrom(type) &&
           type.FullName().find('+') == std::string::npos;
}

std::vector<const TypeInfo*> ValueNameSpace::GetCompatibilityTypes(const TypeInfo& type) {
    // Found by the address of the type's description. The list returned includes the type itself:
    // int16 gives all six integer types, double gives float and double, and bool gives none.
    static const std::vector<const TypeInfo*> families[] = {
        {&TypeOf<std::int32_t>(), &TypeOf<std::int8_t>(), &TypeOf<std::int16_t>(), &TypeOf<std::uint8_t>(),
         &TypeOf<std::uint16_t>(), &TypeOf<std::uint32_t>()},
        {&TypeOf<float>(), &TypeOf<double>()}};
    for (const auto& family : families)
        if (std::ranges::find(family, &type) != family.end()) return family;
    return {};
}

void ValueNameSpace::RegistFields(std::span<const TypeInfo* const> baseTypes) {
    for (const TypeInfo* const base : baseTypes)
        for (const TypeInfo* const type : ReflectionUtil::GetAllTypes())
            if (IsAssignableType(*type, *base)) AddObjectType(*type);
}

// Makes one map for each kind of scalar. Thanks to the compatible types, an int16 field belongs to
// the int32 map and a double field to the float map.
void ValueNameSpace::AddObjectType(const TypeInfo& objectType) {
    const auto map = [&](const TypeInfo& type) {
        return Ref<const FieldsMap>(MakeRef<FieldsMap>(objectType, type, GetCompatibilityTypes(type)));
    };
    fields_.AddFieldsType({objectType,
                           {map(TypeOf<std::int32_t>()), map(TypeOf<float>()), map(TypeOf<std::string>()),
                            map(TypeOf<bool>())}});
}

}  // namespace Varnis::EventTrigger
