#pragma once

#include <cstdint>
#include <vector>

#include "framework/core/types/TypeInfo.h"

namespace Varnis::ContainerTypes {

// The type of a list, an array or a map whose C++ type the program never names, so that only code that goes
// by type descriptions can meet it. Its objects hold boxed values and refuse those of other types.
const TypeInfo& DescribeBoxed(TypeKind kind, std::vector<const TypeInfo*> arguments, std::int32_t rank);

}  // namespace Varnis::ContainerTypes
