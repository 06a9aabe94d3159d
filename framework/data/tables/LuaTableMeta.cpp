#include "framework/data/tables/LuaTableMeta.h"

#include "framework/core/types/Convert.h"
#include "framework/core/util/Format.h"
#include "framework/data/tables/LuaTemplateLoader.h"
#include "framework/data/tables/LuaValues.h"
#include "framework/data/tables/TableNesting.h"

namespace Varnis {

namespace {

// Copies a cell. Functions are refused, because they would keep their Lua state alive.
Value CellOf(const Value& value, TableNesting& nesting) {
    if (const auto table = ObjectOf<ILuaTable>(value))
        return MakeRef<LuaTableMeta::ValueTable>(*table, nesting);
    if (value.AsObject() != nullptr)
        throw Exception(Format("Unexpect value : {0} type={1}", value, value.Type().FullName()));
    return value;
}

}  // namespace

const TypeInfo& TypeEntry<LuaTableMeta::ValueTable>::Get() {
    static const auto& type = *new TypeInfo({.FullName = "Varnis.LuaTableMeta+ValueTable"});
    return type;
}

const TypeInfo& LuaTableMeta::ValueTable::GetType() const {
    return TypeOf<ValueTable>();
}

LuaTableMeta::ValueTable::ValueTable(const ILuaTable& table, TableNesting& nesting) {
    const TableNesting::Level level(nesting);
    table.ForEach([&](const Value& key, const Value& value) {
        const bool isText = key.Is<std::string>();
        if (!isText && key.AsObject() != nullptr)
            throw Exception(Format("Unexpect key : {0} type={1}", key, key.Type().FullName()));
        const Value kept = CellOf(value, nesting);
        if (values_.Count() == 0) firstValue_ = kept;
        values_.Put(isText ? key : Convert(key, TypeOf<std::int32_t>()), kept);
    });
}

LuaTableMeta::Row::Row(const HashMap<int, Text>& head, const ILuaTable& row) {
    row.ForEach([&](const Value& column, const Value& value) {
        const Text* const name = head.Find(ConvertTo<std::int32_t>(column));
        if (name == nullptr) throw Exception(Format("No name for the column {0}", column));
        TableNesting nesting;
        cells_.Add(*name, CellOf(value, nesting));
    });
}

Value LuaTableMeta::Row::Get(std::string_view name) const {
    const Value* const cell = cells_.Find(name);
    return cell != nullptr ? *cell : Value();
}

LuaTableMeta::LuaTableMeta(const ILuaTable& table) {
    const std::string keyText(LuaTemplateLoader::KEY_TEXT);
    const auto head = ObjectOf<ILuaTable>(table.Get(keyText));
    if (head == nullptr) throw Exception("No Key Field '" + keyText + "'");
    head->ForEach([&](const Value& column, const Value& name) {
        head_.Add(ConvertTo<std::int32_t>(column), name.ToString());
    });
    table.ForEach([&](const Value& key, const Value& row) {
        const Text name = LuaValueToObject<Text>(key);
        if (name == keyText) return;
        const auto cells = ObjectOf<ILuaTable>(row);
        if (cells == nullptr) throw Exception(Format("The row {0} is no table", name));
        rows_.Add(name, Row(head_, *cells));
    });
}

}  // namespace Varnis
