#pragma once

#include "framework/core/log/Logger.h"

namespace Quen {

// The logger that all libraries of app/ share.
Varnis::Log::Logger& Log();

}  // namespace Quen
