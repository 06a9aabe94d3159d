#pragma once

#include "framework/core/types/Value.h"

namespace Varnis {

// The one general conversion between kinds of values.
//
// A value that a place of the type can hold stays as it is, so null stays null where the type has a null.
// Numbers, booleans, characters, members of enumerations and texts become one another: fractions are rounded
// to the nearest integer, ties to even; every number but 0 is true; a character is its code, a text is read
// as ParseNumber does. A text also becomes a date-time.
//
// A number that does not fit raises OverflowException, a text that cannot be read FormatException, any other
// pair of types InvalidCastException.
Value Convert(const Value& value, const TypeInfo& type);

template <class T>
T ConvertTo(const Value& value) {
    return Convert(value, TypeOf<T>()).template As<T>();
}

}  // namespace Varnis
