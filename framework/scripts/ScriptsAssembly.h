#pragma once

#include "framework/core/types/Assembly.h"

namespace Varnis {

// The types of framework/scripts.
const Assembly& ScriptsAssembly();

}  // namespace Varnis
