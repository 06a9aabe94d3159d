#include "app/core/Log.h"

#include "framework/core/log/LazyLogger.h"

namespace Quen {

Varnis::Log::Logger& Log() {
    static auto& log = *new Varnis::Log::LazyLogger("Quen");
    return log;
}

}  // namespace Quen
