#pragma once

#include <string>
#include <string_view>

#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/Value.h"

namespace Varnis::JsonUtil {

// A value as JSON that every program reads, in one line and without the names of our types. Objects have
// their public fields, under the names that a JsonName mark gives them; fields and entries that hold null are
// left out. Enumerations are numbers, date-times are texts like "2024-02-29T23:59:59" (with a Z for UTC), and
// so is all else that JSON has no form for.
std::string ToPlainJson(const Value& value);

// The same for files that this program reads again. Objects of another class than their place also name it,
// under "@type", and times and letters are numbers.
std::string ToOwnJson(const Value& value);
// The value that was written, from what FromPlainJson gives. Members that are not there keep their defaults,
// and those that the type has no longer are left out. Where any value may stand, an object whose class is
// unknown stays what it was, to be read when its class is known; where only its kin may stand, it is null.
// What does not fit its place raises an Exception.
Value FromOwnJson(const Value& json, const TypeInfo& type);

// JSON of other programs. An object becomes a Ref<HashMap<Text, Value>> that keeps the order of its members,
// the last one of equal names counts; an array becomes a Ref<ArrayList<Value>>, a number an int64, a uint64
// or a double. What is no JSON raises FormatException.
Value FromPlainJson(std::string_view text);

// The text of a single value that FromPlainJson gave: a text as it is, "True", "False", a number in decimal,
// and JSON for objects and arrays. Null has none and raises NullReferenceException.
std::string TextOfJson(const Value& value);

// An object or an array that FromPlainJson gave, as its T: HashMap<Text, Value> or ArrayList<Value>. Null
// when the value is something else.
template <class T>
Ref<T> ContainerOfJson(const Value& value) {
    return value.Is<Ref<T>>() ? value.As<Ref<T>>() : nullptr;
}

}  // namespace Varnis::JsonUtil
