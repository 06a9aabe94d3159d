#pragma once

#include <functional>
#include <string>
#include <utility>

#include "framework/events/SharedEvent.h"

namespace Engine {

enum class LogLevel { Information, Warning, Error };

// The log of the application. It writes down what it is given and tells those who listen. From any thread.
class Log {
public:
    using Listener = std::function<void(LogLevel level, const std::string& text)>;

    // Without `output` it prints, errors and warnings to the standard error output.
    explicit Log(Listener output = nullptr) : output_(std::move(output)) {}

    void Write(LogLevel level, const std::string& text);
    void Information(const std::string& text) { Write(LogLevel::Information, text); }
    void Warning(const std::string& text) { Write(LogLevel::Warning, text); }
    void Error(const std::string& text) { Write(LogLevel::Error, text); }

    // Calls `listener` on the thread that writes, for as long as the subscription is kept.
    [[nodiscard]] Varnis::Subscription Listen(Listener listener) {
        return written_.Subscribe(std::move(listener));
    }

private:
    const Listener output_;
    Varnis::SharedEvent<LogLevel, const std::string&> written_;
};

}  // namespace Engine
