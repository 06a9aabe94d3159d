#pragma once

#include "framework/core/types/Value.h"
#include "framework/reflect/dynamic/IDynamicTypeInfo.h"

// Converts values from Lua for C++. Such a value is a truth value, a number, a text, or a table (an
// ILuaTable, or a ValueTable of LuaTableMeta).
namespace Varnis {

// Converts the value to `type`. Tables fill arrays and lists by their keys 1, 2, 3 …, maps by the keys that
// are texts, and objects by the names of their fields. Maps and objects ignore other entries; for arrays and
// lists these are errors. An enumeration takes the caption of a member, its name in upper or lower case, or
// its number. Null gives null.
//
// A value that does not convert raises an Exception, as do more than DepthLimit tables inside each other.
Value LuaValueToObject(const Value& luaValue, const TypeInfo& type);
// Gives T's default for null.
template <class T>
T LuaValueToObject(const Value& luaValue) {
    const Value object = LuaValueToObject(luaValue, TypeOf<T>());
    return object.IsNull() ? T{} : object.As<T>();
}
// Converts the value for a field, whose description may know a more exact type than its declaration.
Value LuaValueToFieldValue(const Value& luaValue, const IDynamicMemberInfo& field);

// Converts the value without a type to aim at: numbers and truth values become Decimal, and tables become
// HashMap<Text, Value>.
Value LuaValueToObject(const Value& luaValue);

}  // namespace Varnis
