#pragma once

#include "framework/core/log/Logger.h"

namespace Varnis::Log {

// Drops its own entries. Texts that it receives as an attached logger still go to the console.
class BlankLogger : public Logger {
public:
    BlankLogger() : Logger("") {}

    void Print(LoggerLevel, const Value&, std::string_view, const std::exception*) override {}
};

}  // namespace Varnis::Log
