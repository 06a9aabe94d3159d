#pragma once

#include "framework/core/types/Value.h"
#include "framework/reflect/dynamic/IDynamicTypeInfo.h"

// What the program makes of values from Lua: truth values, numbers, texts, tables (ILuaTable, or the
// ValueTable of a LuaTableMeta).
namespace Varnis {

// For a place of that type. Tables fill arrays and lists by their keys 1, 2, 3 …, maps by their keys that are
// texts, and objects by the names of their fields; what they name beyond that is ignored. An enumeration
// takes the caption of a member, its name in any case, or its number. Null gives null.
//
// What does not convert raises an Exception, as do more than DepthLimit tables inside each other.
Value LuaValueToObject(const Value& luaValue, const TypeInfo& type);
// T's default for null.
template <class T>
T LuaValueToObject(const Value& luaValue) {
    const Value object = LuaValueToObject(luaValue, TypeOf<T>());
    return object.IsNull() ? T{} : object.As<T>();
}
// By the field's own description, which may know more than its type says.
Value LuaValueToFieldValue(const Value& luaValue, const IDynamicMemberInfo& field);

// For a place of any type: numbers and truth values as Decimal, tables as HashMap<Text, Value>.
Value LuaValueToObject(const Value& luaValue);

}  // namespace Varnis
