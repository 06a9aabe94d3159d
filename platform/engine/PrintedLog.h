#pragma once

#include "platform/engine/Log.h"

namespace Engine {

// Whether logs that have no other place print messages of this level. They print all, unless the environment
// says PARTY_LOG=off, as tools/run and ./bench do: then only exceptions.
bool IsPrinted(LogLevel level);

}  // namespace Engine
