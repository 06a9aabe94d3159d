#pragma once

#include "framework/core/log/LoggerFactory.h"

namespace Varnis::Engine3D {

// Writes to the log of the application, or to the console while there is no application. An error that comes
// with a message becomes a second entry, with its stack. Entries do not name their logger.
class EngineLogger : public Log::Logger {
public:
    using Logger::Logger;

    void Print(Log::LoggerLevel level, const Value& format, std::string_view text,
               const std::exception* err) override;
    void PrintText(std::string_view text, Log::LoggerLevel level) override;
};

class EngineLoggerFactory : public Log::LoggerFactory {
public:
    Ref<Log::Logger> CreateLogger(const Value& owner) override;
};

}  // namespace Varnis::Engine3D
