#pragma once

#include "framework/core/types/Assembly.h"

namespace Gate::Server {

// The types of gate/server, which stand in the file of the players.
const Varnis::Assembly& ServerAssembly();

}  // namespace Gate::Server
