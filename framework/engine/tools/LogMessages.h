#pragma once

#include <deque>
#include <memory>
#include <string>

#include "framework/core/threading/Monitor.h"
#include "platform/engine/Log.h"

namespace Varnis::Engine3D {

// A message of the log as the console shows it.
struct LogMsg {
    std::string condition;  // the beginning of the text, for the list
    ::Engine::LogMessage message;

    // The whole text, with the call stack.
    std::string stackTrace() const;
};

// The newest messages of the log. Any thread may add messages. Whoever reads the lists has to take the lock.
class LogMessages {
public:
    static constexpr std::size_t Most = 5000;
    // The newest message is the last one.
    using List = std::deque<std::shared_ptr<const LogMsg>>;

    void Add(const ::Engine::LogMessage& message);
    void Clear();

    Monitor& Lock() noexcept { return lock_; }
    const List& logAllMsg() const noexcept { return all_; }
    const List& logMsg() const noexcept { return plain_; }
    const List& logErrMsg() const noexcept { return errors_; }

private:
    Monitor lock_;
    List all_;
    List plain_;
    List errors_;
};

}  // namespace Varnis::Engine3D
