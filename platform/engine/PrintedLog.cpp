/*
 * Decides by PARTY_LOG, which is read at the first call only; assertions and exceptions are
 * printed in any case.
 */
#include "platform/engine/PrintedLog.h"

#include <cstdlib>
#include <string_view>

namespace Engine {

bool IsPrinted(LogLevel level) {
    static const char* const wish = std::getenv("PARTY_LOG");
    static const bool isOff = wish != nullptr && std::string_view(wish) == "off";
    return !isOff || level == LogLevel::Assertion || level == LogLevel::Exception;
}

}  // namespace Engine
