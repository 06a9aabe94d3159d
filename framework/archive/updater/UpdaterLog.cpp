#include "framework/archive/updater/UpdaterLog.h"

#include "framework/core/log/LazyLogger.h"

namespace Varnis::MPQ::Updater {

Log::Logger& Log() {
    static auto& log = *new Log::LazyLogger("MPQUpdater");
    return log;
}

}  // namespace Varnis::MPQ::Updater
