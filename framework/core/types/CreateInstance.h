#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

namespace Varnis::ReflectionUtil {

// A new object of the type, made by the constructor that takes the arguments. For an array these are the
// lengths of its dimensions, each an int; a missing one is 0, one too many counts for nothing.
//
// Every failure raises an Exception that adds " : " and the full name of the type to the text of what went
// wrong, which is its inner exception.
Value CreateInstance(const TypeInfo& type, const std::vector<Value>& arguments = {});

}  // namespace Varnis::ReflectionUtil
