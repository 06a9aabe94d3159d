#pragma once

#include <vector>

#include "framework/data/value/UnionValue.h"

namespace Varnis {

namespace IO {
class IInputStream;
class IOutputStream;
}  // namespace IO

// Turns objects into nested union values and back, by the names of their public fields, and writes union
// values to streams.
namespace UnionValueSerializer {

using KeepTypes = std::vector<const TypeInfo*>;

// Lists and arrays become arrays, maps become maps, and other objects become maps of their fields. Objects of
// the types in `keepTypes` stay as they are, and so do objects that raise an error: the result then holds the
// object itself. Objects must not contain themselves.
UnionValue Serialize(const Value& object, const KeepTypes& keepTypes = {});

// Makes an object of `type`; null when that is not possible. Fields that the value does not name keep their
// defaults. An array in the place of a map, or a map in the place of an array, raises InvalidCastException.
Value Deserialize(const UnionValue& value, const TypeInfo& type, const KeepTypes& keepTypes = {});
template <class T>
T Deserialize(const UnionValue& value, const KeepTypes& keepTypes = {}) {
    return Deserialize(value, TypeOf<T>(), keepTypes).template As<T>();
}

// External objects are written as null, and cannot be the keys of a map. More than DepthLimit levels of
// values raise IOException.
void WriteToStream(IO::IOutputStream& output, const UnionValue& value);
UnionValue ReadFromStream(IO::IInputStream& input);

}  // namespace UnionValueSerializer

}  // namespace Varnis
