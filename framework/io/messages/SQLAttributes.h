#pragma once

#include <cstdint>

#include "framework/core/types/AttributeOf.h"
#include "framework/io/messages/Persistence.schema.h"

// Marks for records that are rows of a database table; SQLTableInfo reads them.
//
//     class Letter [SQLTable] { uuid: string [SQLField(SQLValueType.Primitive, 128, true)] }
namespace Varnis::SQL {

// Marks the class of a record.
class SQLTableAttribute : public AttributeOf<SQLTableAttribute> {};

// Marks a field that is a column.
class SQLFieldAttribute : public AttributeOf<SQLFieldAttribute> {
public:
    explicit SQLFieldAttribute(SQLValueType type, std::int32_t length = 0, bool primaryKey = false,
                               bool notNull = false, bool autoIncrement = false, bool uniqueKey = false)
        : ValueType(type),
          Length(length),
          PrimaryKey(primaryKey),
          NotNull(notNull),
          AutoIncrement(autoIncrement),
          UniqueKey(uniqueKey) {}

    const SQLValueType ValueType;
    const std::int32_t Length;  // 0 when the column has none
    const bool PrimaryKey;
    const bool NotNull;
    const bool AutoIncrement;
    const bool UniqueKey;
};

}  // namespace Varnis::SQL
