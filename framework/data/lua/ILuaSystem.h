#pragma once

#include <exception>
#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/types/Value.h"
#include "framework/data/lua/ILuaFunction.h"
#include "framework/data/lua/ILuaTable.h"
#include "framework/data/value/UnionValue.h"

namespace Varnis {

// One Lua state with globals of its own. One thread at a time uses it and all that comes from it.
//
// An inner object is a value as the engine has it: a truth value, a number, a text, or one of the engine's
// own tables and functions, which the casts below turn into something to work with.
class ILuaSystem {
public:
    virtual ~ILuaSystem() = default;

    // Runs the code and gives the inner object that it returns. What fails in it reaches the caller with the
    // engine's text, which names the line.
    virtual Value DoString(std::string_view code) = 0;
    // The same with a file that the engine's loader finds.
    virtual Value DoFile(std::string_view file) = 0;

    virtual Ref<ILuaTable> CreateTable() = 0;
    // Takes inner objects and wrappers; null gives null.
    virtual Ref<ILuaTable> CastToLuaTable(const Value& object) = 0;
    virtual Ref<ILuaFunction> CastToLuaFunction(const Value& object) = 0;

    virtual void SetGlobalValue(std::string_view key, const Value& value) = 0;
    // Tables and functions come as wrappers; null when there is no such variable.
    virtual Value GetGlobalValue(std::string_view key) = 0;

    // Maps and arrays become tables, arrays from key 1 on. Tables become arrays when their keys are 1, 2, 3
    // …, otherwise maps.
    virtual Value UnionValueToInnerObject(const UnionValue& value) = 0;
    virtual UnionValue InnerObjectToUnionValue(const Value& object) = 0;
    // The inner object for use in another system.
    virtual Value ConvertToTargetInnerObject(const Value& object, ILuaSystem& target) = 0;

    // The values of a table whose keys are 1, 2, 3 …; anything else stands alone in the result.
    virtual std::vector<Value> UnpackInnerArray(const Value& table) = 0;

    // The text of an error of the engine with its Lua call stack; null for any other error.
    virtual Text FormatException(const std::exception& error) const = 0;

    // Lets the engine tidy up, between loads.
    virtual void Update() = 0;
    // Ends the state, where the adapter does not leave that to the last reference.
    virtual void Dispose() = 0;
};

}  // namespace Varnis
