#pragma once

#include <cstdint>

namespace Varnis::Log {

// The weight of a log entry. An entry has one of these flags; a logger's mask says which of them it prints.
// ERROR and DEBUG are macros in some headers and build flags, hence the two underscores.
enum class LoggerLevel : std::uint32_t {
    FINE = 1,
    DEBUG_ = 2,
    TRACE = 4,
    LOG = 8,
    INFO = 16,
    WARNNING = 32,
    ERROR_ = 64,
    FATAL = 128,
    BI = 256,
    RELEASE = INFO | WARNNING | ERROR_ | FATAL | BI,
};

constexpr LoggerLevel operator|(LoggerLevel a, LoggerLevel b) noexcept {
    return static_cast<LoggerLevel>(static_cast<std::uint32_t>(a) | static_cast<std::uint32_t>(b));
}

}  // namespace Varnis::Log
