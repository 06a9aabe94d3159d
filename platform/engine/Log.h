#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "base/events/SharedEvent.h"

namespace Engine {

class MainThread;

// The kind of a message. Assertion: the code found something that should be impossible. Exception: an
// exception that was thrown.
enum class LogLevel { Information, Warning, Error, Assertion, Exception };

struct LogMessage {
    LogLevel Level = LogLevel::Information;
    std::string Text;
    // The stack of the reported error; empty when it is not known.
    std::string Stack;
    // The calls that led to the message, the innermost first: addresses as from backtrace.
    std::vector<void*> Calls;
};

// The log of the application. Prints messages, or passes them to `output`, and tells listeners. From any
// thread.
class Log {
public:
    using Listener = std::function<void(LogLevel level, const std::string& text)>;
    using MessageListener = std::function<void(const LogMessage& message)>;

    // `output` receives each message, followed by its stack. Null prints messages: information to the
    // standard output, the rest to the standard error output.
    explicit Log(Listener output = nullptr, const std::shared_ptr<MainThread>& mainThread = nullptr)
        : output_(std::move(output)), mainThread_(mainThread) {}

    void Write(LogLevel level, const std::string& text, const std::string& stack = "");
    void Information(const std::string& text) { Write(LogLevel::Information, text); }
    void Warning(const std::string& text) { Write(LogLevel::Warning, text); }
    void Error(const std::string& text) { Write(LogLevel::Error, text); }

    // Calls `listener` on the thread that writes, for as long as the subscription is kept.
    [[nodiscard]] Varnis::Subscription Listen(Listener listener) {
        return written_.Subscribe(std::move(listener));
    }
    // The same, for listeners that need the stack and the calls too.
    [[nodiscard]] Varnis::Subscription Listen(MessageListener listener) {
        return messages_.Subscribe(std::move(listener));
    }
    // Calls `listener` on the main thread: at once for messages written there, and in the next frame for
    // those of other threads. Never called by a log without a main thread.
    [[nodiscard]] Varnis::Subscription ListenOnMainThread(MessageListener listener) {
        return mainThreadMessages_->Subscribe(std::move(listener));
    }

private:
    using Messages = Varnis::SharedEvent<const LogMessage&>;

    void TellMainThread(LogMessage message);

    const Listener output_;
    const std::weak_ptr<MainThread> mainThread_;
    Varnis::SharedEvent<LogLevel, const std::string&> written_;
    Messages messages_;
    // Shared, since messages on their way to the main thread may outlive the log.
    const std::shared_ptr<Messages> mainThreadMessages_ = std::make_shared<Messages>();
};

}  // namespace Engine
