#pragma once

#include "framework/core/types/Assembly.h"

namespace Varnis {

// The types of framework/data.
const Assembly& DataAssembly();

}  // namespace Varnis
