#pragma once

#include <cstdint>
#include <vector>

#include "framework/core/types/TypeInfo.h"

namespace Varnis::ContainerTypes {

// Describes a list, an array or a map whose C++ type appears nowhere in the program, so that only code that
// works by type descriptions uses it. Its objects hold boxed values and refuse those of other types.
const TypeInfo& DescribeBoxed(TypeKind kind, std::vector<const TypeInfo*> arguments, std::int32_t rank);

}  // namespace Varnis::ContainerTypes
