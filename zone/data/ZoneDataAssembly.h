#pragma once

#include "framework/core/types/Assembly.h"

namespace Orbel::Data {

// The types of zone/data.
const Varnis::Assembly& ZoneDataAssembly();

}  // namespace Orbel::Data
