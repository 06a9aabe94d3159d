/*
 * Holds the process-wide factory and makes loggers through it. GetLogger passes the owner to the
 * virtual CreateLogger of whatever SetFactory installed last.
 */
#include "framework/core/log/LoggerFactory.h"

#include <utility>

#include "framework/core/log/ConsoleLogger.h"

namespace Varnis::Log {

namespace {

// Never destroyed: other static objects may still log while the process ends.
Ref<LoggerFactory>& Current() {
    // Made on first use, so static initialisers in other files can already log through it.
    static auto& current = *new Ref<LoggerFactory>(MakeRef<LoggerFactory>());
    return current;
}

}  // namespace

const Ref<LoggerFactory>& LoggerFactory::CurrentFactory() {
    return Current();
}

void LoggerFactory::SetFactory(Ref<LoggerFactory> factory) {
    Current() = std::move(factory);
}

void LoggerFactory::Silence() {
    class SilentLogger : public Logger {
    public:
        using Logger::Logger;
        // Entries end here whatever their level, because both arguments are ignored. The inherited
        // constructor lets CreateLogger pass the owner on as usual.
        void PrintText(std::string_view, LoggerLevel) override {}
    };
    class SilentFactory : public LoggerFactory {
        Ref<Logger> CreateLogger(const Value& owner) override { return MakeRef<SilentLogger>(owner); }
    };
    SetFactory(MakeRef<SilentFactory>());
}

Ref<Logger> LoggerFactory::GetLogger(const Value& owner) {
    return CurrentFactory()->CreateLogger(owner);
}

Ref<Logger> LoggerFactory::Dummy() {
    return MakeRef<DummyLogger>();
}

Ref<Logger> LoggerFactory::CreateLogger(const Value& owner) {
    return MakeRef<ConsoleLogger>(owner);
}

}  // namespace Varnis::Log
