#pragma once

#include "framework/core/log/Logger.h"

namespace Varnis::Log {

// Writes to the console.
class ConsoleLogger : public Logger {
public:
    using Logger::Logger;
};

}  // namespace Varnis::Log
