#pragma once

#include <string_view>

#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"
#include "framework/data/lua/ILuaTable.h"

namespace Varnis {

class TableNesting;

// The rows of a sheet by their keys, and their cells by the names of the columns. It owns its data and needs
// the table no longer. Of two rows or two cells with one name the second is an error, as is a cell in a
// column without a name, or one with a function.
class LuaTableMeta {
public:
    // A table in a cell, by its keys: int numbers and texts. Tables in it are ValueTables, too.
    class ValueTable final : public Object {
    public:
        ValueTable(const ILuaTable& table, TableNesting& nesting);
        const TypeInfo& GetType() const override;

        const HashMap<Value, Value>& Values() const noexcept { return values_; }
        // Null for an empty table.
        const Value& FirstValue() const noexcept { return firstValue_; }

    private:
        HashMap<Value, Value> values_;
        Value firstValue_;
    };

    class Row {
    public:
        Row() = default;
        Row(const HashMap<int, Text>& head, const ILuaTable& row);

        const HashMap<Text, Value>& Cells() const noexcept { return cells_; }
        // Null for a cell that the row does not have.
        Value Get(std::string_view name) const;

    private:
        HashMap<Text, Value> cells_;
    };

    // A table without a header is an error.
    explicit LuaTableMeta(const ILuaTable& table);

    const HashMap<Text, Row>& Rows() const noexcept { return rows_; }
    // The names of the columns.
    const HashMap<int, Text>& HeadIndex() const noexcept { return head_; }

private:
    HashMap<Text, Row> rows_;
    HashMap<int, Text> head_;
};

}  // namespace Varnis

DESCRIBE_TYPE(Varnis::LuaTableMeta::ValueTable);
