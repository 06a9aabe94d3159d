#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "base/events/SharedEvent.h"

namespace Engine {

class MainThread;

// What kind of message it is. An assertion is a belief of the code that turned out wrong; an exception, an
// error that somebody has thrown.
enum class LogLevel { Information, Warning, Error, Assertion, Exception };

struct LogMessage {
    LogLevel Level = LogLevel::Information;
    std::string Text;
    // Of the error that it tells; empty when its writer knew of none.
    std::string Stack;
    // Who wrote it, the nearest call first: addresses as from backtrace.
    std::vector<void*> Calls;
};

// The log of the application. It writes down what it is given and tells those who listen. From any thread.
class Log {
public:
    using Listener = std::function<void(LogLevel level, const std::string& text)>;
    using MessageListener = std::function<void(const LogMessage& message)>;

    // `output` receives each message with the stack that its writer knew. Without one it prints, all but
    // information to the standard error output.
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
    // The same for one that wants to know all of a message.
    [[nodiscard]] Varnis::Subscription Listen(MessageListener listener) {
        return messages_.Subscribe(std::move(listener));
    }
    // Calls `listener` on the main thread: at once for what is written there, and in the next frame for what
    // other threads write. A log without a main thread never does.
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
    // Those on their way to the main thread may outlive the log.
    const std::shared_ptr<Messages> mainThreadMessages_ = std::make_shared<Messages>();
};

}  // namespace Engine
