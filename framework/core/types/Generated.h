#pragma once

#include <cstddef>
#include <initializer_list>
#include <memory>

#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

// What generated type descriptions call. Every function here is compiled for each of more than a thousand
// classes, so what can be done once for all of them stands in the source file.
namespace Varnis {

template <class T>
Value NewClass() {
    return Value::OfNew(&NewShared<T, Object>);
}
template <class T>
Value NewClassToRead() {
    return Value::OfNew(new T(ToRead()));
}
template <class T>
Value NewStruct() {
    return Value::OfBox(TypeOf<T>(), NewShared<T>());
}
template <class T>
Value NewEnum() {
    return Value::OfEnum(TypeOf<T>(), 0);
}

// MakeRef with less code for each type.
template <class T>
Ref<T> NewRef() {
    return std::static_pointer_cast<T>(NewShared<T>());
}

// A list of marks, which owns them and is never destroyed. MakeCaption is for the most frequent case, a
// caption alone.
const AttributeList& MakeMarks(std::initializer_list<const Attribute*> marks);
const AttributeList& MakeCaption(const char* desc, const char* category = "");

}  // namespace Varnis
