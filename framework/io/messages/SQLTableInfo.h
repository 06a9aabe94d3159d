#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/io/messages/SQLAttributes.h"

namespace Varnis::SQL {

// A column: a field of a record and its mark.
struct SQLFieldInfo {
    const FieldInfo& Field;
    Ref<const SQLFieldAttribute> FieldAttr;

    std::string_view FieldName() const { return Field.Name; }
    const TypeInfo& FieldType() const { return Field.Type(); }
    SQLValueType FieldValueType() const { return FieldAttr->ValueType; }
    std::string ToString() const { return std::string(FieldName()); }
};

// The table that holds the records of a type. Walking over it gives the columns in the order of the fields.
class SQLTableInfo {
public:
    // Two columns of one name raise DuplicateKeyException.
    SQLTableInfo(const TypeInfo& type, std::string table_name);

    const TypeInfo& DataType() const noexcept { return type_; }
    const std::string& TableName() const noexcept { return name_; }
    const std::string& ToString() const noexcept { return name_; }
    // Null for a type without SQLTableAttribute.
    const Ref<const SQLTableAttribute>& TableAttr() const noexcept { return attribute_; }
    // The last column that is marked as a primary key, or null.
    const Ref<const SQLFieldInfo>& PrimaryKey() const noexcept { return primaryKey_; }

    std::int32_t FieldCount() const noexcept { return fieldsList_.Count(); }
    // Raise IndexOutOfRangeException or KeyNotFoundException if there is no such column.
    const Ref<const SQLFieldInfo>& operator[](std::int32_t fieldIndex) const {
        return fieldsList_[fieldIndex];
    }
    const Ref<const SQLFieldInfo>& operator[](std::string_view fieldName) const {
        return fieldsMap_[fieldName];
    }
    const Ref<const SQLFieldInfo>& GetField(std::int32_t fieldIndex) const { return fieldsList_[fieldIndex]; }
    // Null when there is no such column.
    Ref<const SQLFieldInfo> GetField(std::string_view fieldName) const { return fieldsMap_.Get(fieldName); }
    bool TryGetField(std::string_view fieldName, Ref<const SQLFieldInfo>& field) const {
        return fieldsMap_.TryGetValue(fieldName, field);
    }
    // The columns in the order of `fields`. A missing one raises an Exception.
    std::vector<Ref<const SQLFieldInfo>> GetFields(std::span<const std::string> fields) const;

    auto begin() const { return fieldsList_.begin(); }
    auto end() const { return fieldsList_.end(); }

private:
    const TypeInfo& type_;
    std::string name_;
    Ref<const SQLTableAttribute> attribute_;
    Ref<const SQLFieldInfo> primaryKey_;
    ArrayList<Ref<const SQLFieldInfo>> fieldsList_;
    HashMap<std::string_view, Ref<const SQLFieldInfo>> fieldsMap_;
};

// The same with the C++ types of the record and of its primary key.
template <class T, class K>
class SQLTableInfoOf : public SQLTableInfo {
public:
    explicit SQLTableInfoOf(std::string table_name) : SQLTableInfo(TypeOf<T>(), std::move(table_name)) {}

    const TypeInfo& PrimaryKeyType() const { return TypeOf<K>(); }
};

}  // namespace Varnis::SQL
