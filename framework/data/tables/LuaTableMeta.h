#pragma once

#include <string_view>

#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"
#include "framework/data/lua/ILuaTable.h"

namespace Varnis {

class TableNesting;

// The rows of a sheet by their keys, and their cells by the names of the columns, copied from a Lua table.
// Errors are: two rows with one key, two cells with one name, a cell in a column without a name, and a cell
// that holds a function.
class LuaTableMeta {
public:
    // A table in a cell. Its keys are ints and texts. Tables inside it are ValueTables, too.
    class ValueTable final : public Object {
    public:
        ValueTable(const ILuaTable& table, TableNesting& nesting);
        const TypeInfo& GetType() const override;

        const HashMap<Value, Value>& Values() const noexcept { return values_; }
        // The first value in the table; null for an empty one.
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
        // Null when the row has no such cell.
        Value Get(std::string_view name) const;

    private:
        HashMap<Text, Value> cells_;
    };

    // A table without the header "_key_" is an error.
    explicit LuaTableMeta(const ILuaTable& table);

    const HashMap<Text, Row>& Rows() const noexcept { return rows_; }
    // The names of the columns, by their numbers from 1 on.
    const HashMap<int, Text>& HeadIndex() const noexcept { return head_; }

private:
    HashMap<Text, Row> rows_;
    HashMap<int, Text> head_;
};

}  // namespace Varnis

DESCRIBE_TYPE(Varnis::LuaTableMeta::ValueTable);
