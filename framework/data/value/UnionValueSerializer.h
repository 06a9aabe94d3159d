#pragma once

#include <vector>

#include "framework/data/value/UnionValue.h"

namespace Varnis {

namespace IO {
class IInputStream;
class IOutputStream;
}  // namespace IO

// Objects as nested union values and back, by the names of their public fields, and union values in streams.
namespace UnionValueSerializer {

using KeepTypes = std::vector<const TypeInfo*>;

// Lists and arrays become arrays, maps become maps, and other objects maps of their fields. Objects of the
// types in `keepTypes` are not taken apart, and neither is what fails on the way: the value holds the object
// itself. Objects must not contain themselves.
UnionValue Serialize(const Value& object, const KeepTypes& keepTypes = {});

// What a place of that type can hold; null when there is no way to make it. Fields that the value does not
// name keep what a new object has. An array in the place of a map, or the reverse, raises
// InvalidCastException.
Value Deserialize(const UnionValue& value, const TypeInfo& type, const KeepTypes& keepTypes = {});
template <class T>
T Deserialize(const UnionValue& value, const KeepTypes& keepTypes = {}) {
    return Deserialize(value, TypeOf<T>(), keepTypes).template As<T>();
}

// External objects travel as null, and cannot be the keys of a map. Values deeper inside each other than
// DepthLimit raise IOException.
void WriteToStream(IO::IOutputStream& output, const UnionValue& value);
UnionValue ReadFromStream(IO::IInputStream& input);

}  // namespace UnionValueSerializer

}  // namespace Varnis
