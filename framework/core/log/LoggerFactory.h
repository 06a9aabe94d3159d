#pragma once

#include "framework/core/log/BlankLogger.h"
#include "framework/core/log/Logger.h"

namespace Varnis::Log {

// Decides what kind of logger everybody gets. This one makes console loggers; programs with a log of their
// own install a derived factory at start-up.
class LoggerFactory {
public:
    virtual ~LoggerFactory() = default;

    static const Ref<LoggerFactory>& CurrentFactory();
    // Loggers made before keep their kind. After null every GetLogger raises NullReferenceException.
    static void SetFactory(Ref<LoggerFactory> factory);
    // For programs that say themselves what there is to say: entries are made, but never shown.
    static void Silence();

    // The current factory's logger for a name or any other owner that has a text.
    static Ref<Logger> GetLogger(const Value& owner);

    // A new logger without a name that drops its entries.
    class DummyLogger : public BlankLogger {};
    static Ref<Logger> Dummy();

    virtual Ref<Logger> CreateLogger(const Value& owner);
};

}  // namespace Varnis::Log
