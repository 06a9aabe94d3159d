#pragma once

namespace Varnis {

// The script with which a LuaDataCenter begins. It makes the global table __globalhooks_datacenter, whose
// functions load tables as modules, keep their rows as records by column name, and find them.
extern const char* const LuaDataCenterCode;

}  // namespace Varnis
