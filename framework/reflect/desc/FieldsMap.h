#pragma once

#include <string_view>
#include <vector>

#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"
#include "framework/reflect/desc/MemberDescAttribute.h"

namespace Varnis {

// The public members of a class that have values of one type, or of types that count as compatible with it:
// fields, properties, and methods that return such a value. They are found by name; if several have the same
// name, the last one counts. Never changes, so any thread may use it.
class FieldsMap {
public:
    FieldsMap(const TypeInfo& objectType, const TypeInfo& fieldType,
              const std::vector<const TypeInfo*>& compatibilityTypes = {});

    const TypeInfo& ObjectType() const { return objectType_; }
    const TypeInfo& FieldType() const { return fieldType_; }
    // All accepted types of values, FieldType first.
    const std::vector<const TypeInfo*>& CompatibilityTypes() const { return compatibilityTypes_; }
    // Sorted by name.
    const std::vector<Ref<const MemberDescAttribute>>& ListFields() const { return listFields_; }

    // Null for an unknown name.
    Ref<const MemberDescAttribute> GetFieldDesc(std::string_view name) const { return fields_.Get(name); }
    Value GetValue(const Value& owner, std::string_view name) const;
    bool TryGetValue(const Value& owner, std::string_view name, Value& value) const;

    // Converts the value to the type of the member. Does nothing for an unknown name, or for a value that
    // does not convert, which is logged.
    void SetValue(const Value& owner, std::string_view name, const Value& value) const;

    // The value converted to a T. False, and T's default, for an unknown name, or for a value that does not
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

// The FieldsMaps of one class, each for one type of values.
class FieldsType {
public:
    // Two maps for one type raise DuplicateKeyException.
    FieldsType(const TypeInfo& objectType, const std::vector<Ref<const FieldsMap>>& maps);

    const TypeInfo& ObjectType() const { return *objectType_; }
    // Null if there is no map for this type.
    Ref<const FieldsMap> GetFields(const TypeInfo& fieldType) const { return maps_.Get(&fieldType); }

private:
    const TypeInfo* objectType_;
    HashMap<const TypeInfo*, Ref<const FieldsMap>> maps_;
};

// The classes whose members scripts may name. The owner fills it first; after that it is only read.
class FieldManager {
public:
    // A class that was added before raises DuplicateKeyException.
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
