#pragma once

#include "framework/core/log/Logger.h"

namespace Varnis::MPQ::Updater {

// "MPQUpdater", where updaters write what they do.
Log::Logger& Log();

}  // namespace Varnis::MPQ::Updater
