#pragma once

#include <functional>

#include "framework/core/types/Value.h"

// Lists, arrays and maps in a boxed value, for code that does not know their element types. A null value
// raises NullReferenceException, one of another kind InvalidCastException.
namespace Varnis {

int CountOf(const Value& collection);

// Visit in order until `visit` returns true; return whether it did.
bool ForEachElement(const Value& listOrArray, const std::function<bool(const Value& element)>& visit);
bool ForEachEntry(const Value& map, const std::function<bool(const Value& key, const Value& value)>& visit);

}  // namespace Varnis
