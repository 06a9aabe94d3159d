#include "framework/scripts/EventHost.h"

#include <algorithm>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/log/LazyLogger.h"

namespace Varnis::EventTrigger {

EventHost::~EventHost() {
    for (const auto& event : events_.Values()) event->Dispose();
    timers_.Dispose();
}

void EventHost::Update(std::int32_t intervalMS) {
    constexpr std::int32_t longest = 100;
    for (; intervalMS > 0; intervalMS -= longest) {
        const Call call(*this);
        timers_.Update(std::min(intervalMS, longest));
    }
}

void EventHost::SetEnvironmentVar(const Text& key, const Value& value) {
    if (variables_.Count() >= MostVariables && !variables_.ContainsKey(key.Str()))
        throw Exception("There are too many variables for \"" + key.Str() + "\"");
    variables_.Put(key.Str(), value);
}

void EventHost::OnFailed(const std::exception_ptr& error) {
    static auto& log = *new Log::LazyLogger("EventTriggerAdapter");
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& failure) {
        log.Error(name_ + ": " + failure.what());
    }
}

EventHost::Call::Call(EventHost& host) : host_(host) {
    if (host.depth_ >= DepthLimit) throw Exception(NestingOverflow("events that start each other"));
    if (host.depth_++ == 0) ++host.call_;
}

}  // namespace Varnis::EventTrigger
