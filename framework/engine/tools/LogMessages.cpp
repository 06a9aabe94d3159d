#include "framework/engine/tools/LogMessages.h"

#include <mutex>

#include "framework/core/base/Symbols.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::Engine3D {

using ::Engine::LogLevel;

namespace {

constexpr std::size_t ListedUnits = 100;

}  // namespace

std::string LogMsg::stackTrace() const {
    return message.Text + "\n" + (message.Stack.empty() ? TextOfCalls(message.Calls) : message.Stack);
}

void LogMessages::Add(const ::Engine::LogMessage& message) {
    std::string beginning = message.Text.substr(0, ByteOfUnit(message.Text, ListedUnits));
    const auto kept = std::make_shared<const LogMsg>(LogMsg{std::move(beginning), message});
    const std::scoped_lock lock(lock_);
    if (all_.size() == Most) {
        for (List* const list : {&plain_, &errors_})
            if (!list->empty() && list->front() == all_.front()) list->pop_front();
        all_.pop_front();
    }
    all_.push_back(kept);
    if (message.Level == LogLevel::Information) plain_.push_back(kept);
    if (message.Level == LogLevel::Error) errors_.push_back(kept);
}

void LogMessages::Clear() {
    const std::scoped_lock lock(lock_);
    all_.clear();
    plain_.clear();
    errors_.clear();
}

}  // namespace Varnis::Engine3D
