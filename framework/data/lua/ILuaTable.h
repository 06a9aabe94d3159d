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

    // Null when the table has no such key.
    virtual Value Get(const Value& key) const = 0;
    virtual void Set(const Value& key, const Value& value) = 0;

    // The length as Lua's # gives it. Entries whose keys are texts do not count.
    virtual int Length() const = 0;

    // All entries at this moment. A table from a file that holds nothing but data (see ReadSheet) keeps the
    // order of the file. Any other table is sorted by keys: 1, 2, 3 … up to the length, the other numbers
    // ascending, then texts by their bytes.
    virtual std::vector<Pair> Pairs() const = 0;
    // Calls `visit` for each entry, in the order of Pairs. `visit` must not change the table.
    using Visit = std::function<void(const Value& key, const Value& value)>;
    virtual void ForEach(const Visit& visit) const;
    // The first entry of Pairs; two nulls for an empty table.
    virtual Pair First() const = 0;
    std::vector<Value> Keys() const;
    std::vector<Value> Values() const;

    // Whether the table has a value for this key. Raises ArgumentException for a key that is neither an int
    // nor a text.
    bool ContainsKey(const Value& key) const;
    // False for a key that is neither an int nor a text. For any other key it is true, and `value` is null
    // when the table has no such entry.
    bool TryGetValue(const Value& key, Value& value) const;

    // The table as an inner object of its system (see ILuaSystem).
    virtual Value InnerTable() const = 0;
    // Raises NotSupportedException in adapters that leave this to ILuaSystem::InnerObjectToUnionValue.
    virtual UnionValue ToUnionValue() const = 0;
};

}  // namespace Varnis

DESCRIBE_TYPE(Varnis::ILuaTable);
