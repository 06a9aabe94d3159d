#pragma once

#include "framework/core/types/Assembly.h"

namespace Kavra {

// The types of tables/sheets.
const Varnis::Assembly& TablesAssembly();

}  // namespace Kavra
