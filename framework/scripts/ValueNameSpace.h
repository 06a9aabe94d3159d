#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/reflect/desc/FieldsMap.h"
#include "framework/reflect/desc/TypeDescAttribute.h"
#include "framework/scripts/ArrayValues.schema.h"

namespace Varnis::EventTrigger {

// The families of values that scripts have, and the classes of a host whose fields they read by name. Filled
// by its owner, and only read afterwards.
class ValueNameSpace {
public:
    // A class of which all nodes of a family are.
    struct BaseTypeDefine {
        TypeDescAttribute BaseType;
        const TypeInfo* DefaultType;  // of what a new field of the family begins with
    };

    // With texts, integers, numbers and truth values.
    ValueNameSpace();

    // Values and arrays of T.
    template <class T>
    void RegistValueType(const TypeInfo& defaultValueType) {
        Add(TypeOf<Data::TypedValue<T>>(), defaultValueType);
        Add(TypeOf<Data::TypedArray<T>>(), TypeOf<Data::ArrayValue<T>>());
    }

    // By the full names of their classes.
    std::span<const BaseTypeDefine> DescTypes() const { return types_; }
    // The first family to which the type belongs; null when there is none.
    const BaseTypeDefine* GetBaseValueType(const TypeInfo& type) const;
    // Null for what is no family.
    Ref<Data::AbstractValue> MakeDefault(const TypeInfo& baseType) const;

    // ---- Fields of objects, by name

    // All classes that derive from one of these and stand by themselves.
    void RegistFields(std::span<const TypeInfo* const> baseTypes);
    void AddObjectType(const TypeInfo& objectType);

    // T's default when the class is not registered or has no such field. Other widths of numbers serve, too.
    template <class T>
    T GetValueAs(const Value& owner, std::string_view field) const {
        const auto fields = fields_.GetFields(owner.Type(), PlaceOf<T>::Type());
        return fields != nullptr ? fields->template GetValueAs<T>(owner, field) : T();
    }
    // Does nothing then.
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
