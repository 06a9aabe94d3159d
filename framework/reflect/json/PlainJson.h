#pragma once

#include <string>
#include <string_view>

#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/Value.h"

namespace Varnis::JsonUtil {

// A value as JSON that every program reads, in one line and without the names of our types. Objects have
// their public fields, under the names that a JsonName mark gives them; fields and entries that hold null are
// left out. Enumerations are numbers. Date-times are texts like "2024-02-29T23:59:59" (with a Z for UTC), and
// so are all values that have no form of their own in JSON.
std::string ToPlainJson(const Value& value);

// The same for files that only this program reads. Fields keep their own names. An object whose class is not
// the declared one also has its class, under "@type". Times and characters are numbers.
std::string ToOwnJson(const Value& value);
// Restores a value that ToOwnJson has written, from the result of FromPlainJson. Missing members keep their
// defaults, and members that the type no longer has are ignored. An object of an unknown class stays as
// FromPlainJson returned it if its place can hold any value. In another place it becomes an object of the
// declared type, or null if that type is abstract. A value that does not fit its place raises an Exception.
Value FromOwnJson(const Value& json, const TypeInfo& type);
// The same for a damaged value: members that do not fit their place keep their defaults, too, and such
// elements of lists and maps are left out.
Value FromDamagedJson(const Value& json, const TypeInfo& type);

// Reads JSON of other programs. An object becomes a Ref<HashMap<Text, Value>> that keeps the order of its
// members; if a name comes several times, its last value counts. An array becomes a Ref<ArrayList<Value>>, a
// number an int64, a uint64 or a double. Text that is no JSON raises FormatException.
Value FromPlainJson(std::string_view text);

// The text of a value that FromPlainJson has returned: a text as it is, "True", "False", a number in decimal,
// and JSON for objects and arrays. Null raises NullReferenceException.
std::string TextOfJson(const Value& value);

// An object or an array that FromPlainJson has returned. T is HashMap<Text, Value> or ArrayList<Value>; null
// if the value is something else.
template <class T>
Ref<T> ContainerOfJson(const Value& value) {
    return value.Is<Ref<T>>() ? value.As<Ref<T>>() : nullptr;
}

}  // namespace Varnis::JsonUtil
