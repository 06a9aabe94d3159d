#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

namespace Varnis::ReflectionUtil {

// A new object of the type, made by the constructor that takes the arguments. For an array the arguments are
// the lengths of its dimensions, each an int; missing lengths are 0, extra ones are ignored.
//
// Every failure raises an Exception with the text of the original error, " : " and the full name of the type.
// The original error is its inner exception.
Value CreateInstance(const TypeInfo& type, const std::vector<Value>& arguments = {});

}  // namespace Varnis::ReflectionUtil
