#pragma once

#include "framework/core/log/Logger.h"

namespace Varnis::MPQ::Updater {

// The log of all updaters, "MPQUpdater".
Log::Logger& Log();

}  // namespace Varnis::MPQ::Updater
