#pragma once

#include <atomic>
#include <functional>

#include "framework/core/log/Logger.h"
#include "framework/core/threading/Monitor.h"

namespace Varnis::Log {

// Filters and formats entries itself and gives their text to a real logger, which it asks for at its first
// entry. So a factory installed after this logger was made still takes effect. Loggers attached to this one
// are not called.
//
// A class holds its static logger in a function, so that it outlives every object that logs at exit:
//
//     static Log::Logger& Log() {
//         static auto& log = *new Log::LazyLogger("Downloader");
//         return log;
//     }
class LazyLogger : public Logger {
public:
    using Creation = std::function<Ref<Logger>(const Value& owner)>;

    // Without `create` the real logger comes from the factory that is current at the first entry. When
    // `create` fails, that entry is lost, and the next one tries again.
    explicit LazyLogger(Value owner, Creation create = nullptr);

    // For code that has no logger of its own.
    static LazyLogger& Default();

    void PrintText(std::string_view text, LoggerLevel level) override;

private:
    Logger& RealLogger();

    Monitor creating_;
    std::atomic<Logger*> ready_{nullptr};
    Ref<Logger> log_;
    Creation create_;
};

}  // namespace Varnis::Log
