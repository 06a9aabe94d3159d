#include "framework/data/lua/ILuaTable.h"

namespace Varnis {

const TypeInfo& TypeEntry<ILuaTable>::Get() {
    static const auto& type = *new TypeInfo({.FullName = "Varnis.ILuaTable"});
    return type;
}

const TypeInfo& ILuaTable::GetType() const {
    return TypeOf<ILuaTable>();
}

void ILuaTable::ForEach(const Visit& visit) const {
    for (const auto& [key, value] : Pairs()) visit(key, value);
}

std::vector<Value> ILuaTable::Keys() const {
    std::vector<Value> keys;
    for (Pair& pair : Pairs()) keys.push_back(std::move(pair.first));
    return keys;
}

std::vector<Value> ILuaTable::Values() const {
    std::vector<Value> values;
    for (Pair& pair : Pairs()) values.push_back(std::move(pair.second));
    return values;
}

bool ILuaTable::ContainsKey(const Value& key) const {
    Value value;
    if (!TryGetValue(key, value)) throw ArgumentException();
    return !value.IsNull();
}

bool ILuaTable::TryGetValue(const Value& key, Value& value) const {
    const bool isKey = key.Is<std::int32_t>() || key.Is<std::string>();
    value = isKey ? Get(key) : Value();
    return isKey;
}

}  // namespace Varnis
