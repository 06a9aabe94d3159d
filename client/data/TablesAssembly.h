#pragma once

#include "framework/core/types/Assembly.h"

namespace Kavra {

// The types of client/data.
const Varnis::Assembly& TablesAssembly();

}  // namespace Kavra
