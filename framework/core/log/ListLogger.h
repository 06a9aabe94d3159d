#pragma once

#include <atomic>
#include <mutex>
#include <string>
#include <vector>

#include "framework/core/log/Logger.h"

namespace Varnis::Log {

// Collects the texts of its entries until somebody takes them; any thread may write or take.
class ListLogger : public Logger {
public:
    explicit ListLogger(const Value& name) : Logger(name) {}

    // Whether all list loggers also write to the console; true at first.
    static void SetEnableConsole(bool enable) noexcept { enableConsole_ = enable; }

    void PrintText(std::string_view text, LoggerLevel level) override;

    // Moves every collected text to the end of `input`.
    void PopLogs(std::vector<std::string>& input);

private:
    inline static std::atomic<bool> enableConsole_{true};

    std::mutex lock_;
    std::vector<std::string> output_;
};

}  // namespace Varnis::Log
