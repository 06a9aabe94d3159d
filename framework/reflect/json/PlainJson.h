#pragma once

#include <string>

#include "framework/core/types/Value.h"

namespace Varnis::JsonUtil {

// A value as JSON that every program reads, in one line and without the names of our types. Objects have
// their public fields, under the names that a JsonName mark gives them; fields and entries that hold null are
// left out. Enumerations are numbers, date-times are texts like "2024-02-29T23:59:59" (with a Z for UTC), and
// so is all else that JSON has no form for.
std::string ToPlainJson(const Value& value);

}  // namespace Varnis::JsonUtil
