#pragma once

#include <string_view>
#include <vector>

#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"
#include "framework/reflect/desc/MemberDescAttribute.h"

namespace Varnis {

// The public members of a class whose values are of one type, or of others that count as much, by their
// names: fields, properties, and methods that give such a value. Of several with one name the last counts.
// Never changes, so any thread may use it.
class FieldsMap {
public:
    FieldsMap(const TypeInfo& objectType, const TypeInfo& fieldType,
              const std::vector<const TypeInfo*>& compatibilityTypes = {});

    const TypeInfo& ObjectType() const { return objectType_; }
    const TypeInfo& FieldType() const { return fieldType_; }
    // FieldType first.
    const std::vector<const TypeInfo*>& CompatibilityTypes() const { return compatibilityTypes_; }
    // By name.
    const std::vector<Ref<const MemberDescAttribute>>& ListFields() const { return listFields_; }

    // Null for a name that is not here.
    Ref<const MemberDescAttribute> GetFieldDesc(std::string_view name) const { return fields_.Get(name); }
    Value GetValue(const Value& owner, std::string_view name) const;
    bool TryGetValue(const Value& owner, std::string_view name, Value& value) const;

    // Converts the value to the type of the member. What does not convert is logged, and nothing happens; nor
    // does anything for a name that is not here.
    void SetValue(const Value& owner, std::string_view name, const Value& value) const;

    // The value converted to a T. False and T's default for a name that is not here, and for what does not
    // convert, which is logged.
    template <class T>
    bool TryGetValueAs(const Value& owner, std::string_view name, T& value) const {
        Value found;
        const bool isFound = TryGetValue(owner, name, found) && TryConvert(found, TypeOf<T>(), found);
        value = isFound ? found.As<T>() : T();
        return isFound;
    }
    template <class T>
    T GetValueAs(const Value& owner, std::string_view name) const {
        T value{};
        TryGetValueAs(owner, name, value);
        return value;
    }

private:
    static bool TryConvert(const Value& value, const TypeInfo& type, Value& converted);

    const TypeInfo& objectType_;
    const TypeInfo& fieldType_;
    std::vector<const TypeInfo*> compatibilityTypes_;
    std::vector<Ref<const MemberDescAttribute>> listFields_;
    HashMap<std::string_view, Ref<const MemberDescAttribute>> fields_;
};

// The maps of one class, by the types of their values.
class FieldsType {
public:
    // Two maps for one type raise DuplicateKeyException.
    FieldsType(const TypeInfo& objectType, const std::vector<Ref<const FieldsMap>>& maps);

    const TypeInfo& ObjectType() const { return *objectType_; }
    // Null when there is none.
    Ref<const FieldsMap> GetFields(const TypeInfo& fieldType) const { return maps_.Get(&fieldType); }

private:
    const TypeInfo* objectType_;
    HashMap<const TypeInfo*, Ref<const FieldsMap>> maps_;
};

// The classes whose members scripts may name. Filled by its owner, and only read afterwards.
class FieldManager {
public:
    // A class that is here already raises DuplicateKeyException.
    void AddFieldsType(const FieldsType& type) { types_.Add(&type.ObjectType(), MakeRef<FieldsType>(type)); }

    // Null when either type is unknown.
    Ref<const FieldsMap> GetFields(const TypeInfo& objectType, const TypeInfo& fieldType) const {
        const auto type = types_.Get(&objectType);
        return type != nullptr ? type->GetFields(fieldType) : nullptr;
    }

private:
    HashMap<const TypeInfo*, Ref<const FieldsType>> types_;
};

}  // namespace Varnis
