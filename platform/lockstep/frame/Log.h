#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>
#include <typeinfo>

namespace Lockstep {

enum class LogLevel { Debug, Warning, Error };

// Takes the log lines of this layer, which lies below the loggers of framework/core.
using LogSink = std::function<void(LogLevel, std::string_view)>;

// For Event::CallEach: what a listener throws becomes a line of the log.
struct LogListenerErrors {
    const LogSink& Log;
    void operator()(const std::exception_ptr& error) const;
};

// The name of a class without its namespace.
std::string NameOf(const std::type_info& type);

}  // namespace Lockstep
