#include "platform/engine/Log.h"

#include <iostream>

namespace Engine {

void Log::Write(LogLevel level, const std::string& text) {
    if (output_ != nullptr) {
        output_(level, text);
    } else {
        // In one piece, so that lines of several threads do not mix.
        (level == LogLevel::Information ? std::cout : std::cerr) << text + "\n" << std::flush;
    }
    written_(level, text);
}

}  // namespace Engine
