#pragma once

#include "framework/core/types/Assembly.h"

namespace Varnis {

// The types of framework/core, beside the built-in ones.
const Assembly& CoreAssembly();

}  // namespace Varnis
