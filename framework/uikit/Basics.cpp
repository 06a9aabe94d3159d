/*
 * Creates the toolkit's one logger at first use and never destroys it.
 */
#include "framework/uikit/Basics.h"

#include "framework/core/log/LazyLogger.h"

namespace Kui {

Varnis::Log::Logger& Log() {
    static auto& log = *new Varnis::Log::LazyLogger("Kui");
    return log;
}

}  // namespace Kui
