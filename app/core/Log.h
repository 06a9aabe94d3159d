#pragma once

#include "framework/core/log/Logger.h"

namespace Quen {

// Of all screens, and what carries them.
Varnis::Log::Logger& Log();

}  // namespace Quen
