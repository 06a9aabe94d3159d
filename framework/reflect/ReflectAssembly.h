#pragma once

#include "framework/core/types/Assembly.h"

namespace Varnis {

// The types of framework/reflect.
const Assembly& ReflectAssembly();

}  // namespace Varnis
