#pragma once

#include "framework/core/types/Assembly.h"

namespace Varnis::IO {

// The types of framework/io.
const Assembly& IOAssembly();

}  // namespace Varnis::IO
