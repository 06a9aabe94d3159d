#pragma once

#include "framework/core/log/BlankLogger.h"
#include "framework/core/log/Logger.h"

namespace Varnis::Log {

// Makes the loggers that GetLogger returns: console loggers here. A program with a log of its own installs a
// derived factory at start-up.
class LoggerFactory {
public:
    virtual ~LoggerFactory() = default;

    static const Ref<LoggerFactory>& CurrentFactory();
    // Existing loggers do not change. With null, every GetLogger raises NullReferenceException.
    static void SetFactory(Ref<LoggerFactory> factory);
    // For programs that should not show a log: entries are made, but never written.
    static void Silence();

    // The current factory's logger for a name or any other owner that has a text.
    static Ref<Logger> GetLogger(const Value& owner);

    // A new logger without a name that drops its entries.
    class DummyLogger : public BlankLogger {};
    static Ref<Logger> Dummy();

    virtual Ref<Logger> CreateLogger(const Value& owner);
};

}  // namespace Varnis::Log
