#pragma once

#include "framework/core/types/Assembly.h"

namespace Kavra {

// The types of protocol/data.
const Varnis::Assembly& DataAssembly();

}  // namespace Kavra
