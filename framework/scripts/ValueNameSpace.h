#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/reflect/desc/FieldsMap.h"
#include "framework/reflect/desc/TypeDescAttribute.h"
#include "framework/scripts/ArrayValues.schema.h"

namespace Varnis::EventTrigger {

// The families of values that scripts have, and the classes of a host whose fields scripts read by name. The
// owner fills it first; afterwards it is only read.
class ValueNameSpace {
public:
    // A family of values: all nodes whose class derives from BaseType.
    struct BaseTypeDefine {
        TypeDescAttribute BaseType;
        const TypeInfo* DefaultType;  // the type of the value with which a new field of the family begins
    };

    // Has texts, integers, numbers and truth values to begin with.
    ValueNameSpace();

    // Adds two families: values of T, and arrays of T.
    template <class T>
    void RegistValueType(const TypeInfo& defaultValueType) {
        Add(TypeOf<Data::TypedValue<T>>(), defaultValueType);
        Add(TypeOf<Data::TypedArray<T>>(), TypeOf<Data::ArrayValue<T>>());
    }

    // All families, sorted by the full names of their classes.
    std::span<const BaseTypeDefine> DescTypes() const { return types_; }
    // The first family to which the type belongs; null when there is none.
    const BaseTypeDefine* GetBaseValueType(const TypeInfo& type) const;
    // A new value for a field of the family; null when `baseType` is no family.
    Ref<Data::AbstractValue> MakeDefault(const TypeInfo& baseType) const;

    // ---- Fields of objects, by name

    const FieldManager& Fields() const { return fields_; }
    // Whether the type derives from `baseType`, and is neither abstract nor inside another class.
    static bool IsAssignableType(const TypeInfo& type, const TypeInfo& baseType);
    // The types of numbers that a field of this type may also have; none for other types.
    static std::vector<const TypeInfo*> GetCompatibilityTypes(const TypeInfo& type);

    // Adds all classes for which IsAssignableType is true with one of these.
    void RegistFields(std::span<const TypeInfo* const> baseTypes);
    void AddObjectType(const TypeInfo& objectType);

    // T's default when the class was not added or has no such field. The field may also hold a number of
    // another width.
    template <class T>
    T GetValueAs(const Value& owner, std::string_view field) const {
        const auto fields = fields_.GetFields(owner.Type(), PlaceOf<T>::Type());
        return fields != nullptr ? fields->template GetValueAs<T>(owner, field) : T();
    }
    // Does nothing when the class was not added or has no such field.
    template <class T>
    void SetValue(const Value& owner, std::string_view field, const T& value) const {
        const auto fields = fields_.GetFields(owner.Type(), PlaceOf<T>::Type());
        if (fields != nullptr) fields->SetValue(owner, field, value);
    }

private:
    void Add(const TypeInfo& baseType, const TypeInfo& defaultType);

    std::vector<BaseTypeDefine> types_;
    FieldManager fields_;
};

}  // namespace Varnis::EventTrigger
