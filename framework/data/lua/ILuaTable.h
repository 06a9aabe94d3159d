#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "framework/data/lua/ILuaObject.h"
#include "framework/data/value/UnionValue.h"

namespace Varnis {

// A Lua table. Tables and functions in it are read as ILuaTable and ILuaFunction, everything else as plain
// values: truth values, numbers, texts.
class ILuaTable : public ILuaObject {
public:
    using Pair = std::pair<Value, Value>;

    const TypeInfo& GetType() const override;

    // Null for an absent key.
    virtual Value Get(const Value& key) const = 0;
    virtual void Set(const Value& key, const Value& value) = 0;

    // What Lua's # gives: what stands under texts does not count.
    virtual int Length() const = 0;

    // Every key with its value, as they are now. Pure data comes in the order in which its file lists it, any
    // other table by its keys: 1, 2, 3 … up to the length, the other numbers ascending, then texts by their
    // bytes.
    virtual std::vector<Pair> Pairs() const = 0;
    // The same one by one, for callers that do not change the table meanwhile.
    using Visit = std::function<void(const Value& key, const Value& value)>;
    virtual void ForEach(const Visit& visit) const;
    // The first of them; two nulls for an empty table.
    virtual Pair First() const = 0;
    std::vector<Value> Keys() const;
    std::vector<Value> Values() const;

    // For keys that are an int or a text. Any other raises ArgumentException here,
    bool ContainsKey(const Value& key) const;
    // and is false here. True does not mean that there is a value.
    bool TryGetValue(const Value& key, Value& value) const;

    // The table itself, as its system's functions take it.
    virtual Value InnerTable() const = 0;
    // NotSupportedException where the adapter leaves this to ILuaSystem::InnerObjectToUnionValue.
    virtual UnionValue ToUnionValue() const = 0;
};

}  // namespace Varnis

DESCRIBE_TYPE(Varnis::ILuaTable);
