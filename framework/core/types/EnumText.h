#pragma once

#include <string_view>

#include "framework/core/types/Value.h"

namespace Varnis {

// The value of an enumeration that a text names: a member, several members separated by ',' whose bits are
// joined, or a number, which need not belong to a member. A text that is none of these raises
// ArgumentException, a number beyond the enumeration's width OverflowException.
Value ParseEnum(const TypeInfo& type, std::string_view text, bool ignoreCase = false);

}  // namespace Varnis
