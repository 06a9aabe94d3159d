#include "framework/core/log/LazyLogger.h"

#include <utility>

#include "framework/core/log/LoggerFactory.h"

namespace Varnis::Log {

LazyLogger::LazyLogger(Value owner, Creation create) : Logger(std::move(owner)), create_(std::move(create)) {}

LazyLogger& LazyLogger::Default() {
    static auto& log = *new LazyLogger("LazyLogger");
    return log;
}

void LazyLogger::PrintText(std::string_view text, LoggerLevel level) {
    RealLogger().PrintText(text, level);
}

Logger& LazyLogger::RealLogger() {
    Logger* ready = ready_.load(std::memory_order_acquire);
    if (ready != nullptr) return *ready;
    const std::scoped_lock lock(creating_);
    if (!log_) {
        Ref<Logger> made = create_ ? create_(Owner()) : LoggerFactory::GetLogger(Owner());
        // Making a logger may write an entry to this one; the logger that took that entry then stays.
        if (!log_) log_ = std::move(made);
        ready_.store(log_.Get(), std::memory_order_release);
    }
    return *log_;
}

}  // namespace Varnis::Log
