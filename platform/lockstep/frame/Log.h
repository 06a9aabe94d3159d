#pragma once

#include <functional>
#include <string_view>

namespace Lockstep {

enum class LogLevel { Debug, Warning, Error };

// Takes the log lines of this layer, which stands below the house's loggers.
using LogSink = std::function<void(LogLevel, std::string_view)>;

}  // namespace Lockstep
