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

// One Lua state with globals of its own. Only one thread at a time may use a system and the objects that come
// from it.
//
// An inner object is a value as the engine has it: a truth value, a number, a text, or one of the engine's
// own tables and functions. CastToLuaTable and CastToLuaFunction make wrappers for tables and functions.
class ILuaSystem {
public:
    virtual ~ILuaSystem() = default;

    // Runs the code and gives the inner object that it returns. An error in the script reaches the caller,
    // with a text that names the line.
    virtual Value DoString(std::string_view code) = 0;
    // The same for a script file.
    virtual Value DoFile(std::string_view file) = 0;

    virtual Ref<ILuaTable> CreateTable() = 0;
    // Takes inner objects and wrappers. Null gives null.
    virtual Ref<ILuaTable> CastToLuaTable(const Value& object) = 0;
    virtual Ref<ILuaFunction> CastToLuaFunction(const Value& object) = 0;

    virtual void SetGlobalValue(std::string_view key, const Value& value) = 0;
    // Tables and functions come as wrappers. Null when there is no such variable.
    virtual Value GetGlobalValue(std::string_view key) = 0;

    // Maps and arrays become tables; the keys of an array begin at 1. In the other direction, a table becomes
    // an array when its keys are 1, 2, 3 …, and a map otherwise.
    virtual Value UnionValueToInnerObject(const UnionValue& value) = 0;
    virtual UnionValue InnerObjectToUnionValue(const Value& object) = 0;
    // A copy of the inner object that `target` can use. Raises NotSupportedException in adapters without this
    // function.
    virtual Value ConvertToTargetInnerObject(const Value& object, ILuaSystem& target) = 0;

    // The values of a table whose keys are 1, 2, 3 …. Any other object is the only element of the result.
    virtual std::vector<Value> UnpackInnerArray(const Value& table) = 0;

    // The text of an error of the engine, with the Lua call stack. Null for other errors, and in adapters
    // without this function.
    virtual Text FormatException(const std::exception& error) const = 0;

    // Frees memory that scripts no longer use. Called between loads.
    virtual void Update() = 0;
    // Ends the system. In some adapters this does nothing, and a system ends with the last reference to it.
    virtual void Dispose() = 0;
};

}  // namespace Varnis
