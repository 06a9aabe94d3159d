#include "framework/scripts/EventHost.h"

#include <algorithm>
#include <utility>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/log/LazyLogger.h"

namespace Varnis::EventTrigger {

EventHost::~EventHost() {
    for (const auto& event : std::exchange(events_, {})) event->Dispose();
    timers_.Dispose();
}

void EventHost::Forget(const Ref<EventExecutor>& event) {
    std::erase(events_, event);
    if (names_.Get(event->Name()) != event) return;
    names_.Remove(event->Name());
    // From now on, another event of that name can be found.
    const auto next = std::ranges::find(events_, event->Name(), [](const auto& one) { return one->Name(); });
    if (next != events_.end()) names_.Add(event->Name(), *next);
}

Ref<EventExecutor> EventHost::Add(Ref<EventExecutor> event) {
    events_.push_back(event);
    if (names_.ContainsKey(event->Name())) {
        // The event still runs, but cannot be found by its name.
        OnFailed(std::make_exception_ptr(
            DuplicateKeyException("There are several events with the name \"" + event->Name() + "\"")));
    } else {
        names_.Add(event->Name(), event);
    }
    return event;
}

void EventHost::Start(EventExecutor& event) {
    try {
        event.Start();
    } catch (const std::exception&) {
        OnFailed(std::current_exception());
    }
}

void EventHost::Update(std::int32_t intervalMS) {
    // In this time events may do the same amount of work, however long the frames are.
    constexpr std::int32_t countedMS = 100;
    while (intervalMS > 0) {
        const Call call(*this, time_ > 0);
        const std::int32_t passed = std::min(intervalMS, countedMS - time_);
        time_ = (time_ + passed) % countedMS;
        intervalMS -= passed;
        timers_.Update(passed);
    }
}

void EventHost::SetEnvironmentVar(const Text& key, const Value& value) {
    Put(variables_, key, value);
}

void EventHost::Put(HashMap<std::string, Value>& variables, const Text& key, const Value& value) {
    if (variables.Count() >= MostVariables && !variables.ContainsKey(key.Str()))
        throw Exception("There are too many variables for \"" + key.Str() + "\"");
    variables.Put(key.Str(), value);
}

void EventHost::OnFailed(const std::exception_ptr& error) {
    static auto& log = *new Log::LazyLogger("EventTriggerAdapter");
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& failure) {
        log.Error(name_ + ": " + failure.what());
    }
}

EventHost::Call::Call(EventHost& host, bool goesOn) : host_(host) {
    if (host.depth_ >= DepthLimit) throw Exception(NestingOverflow("events that start each other"));
    if (host.depth_++ == 0 && !goesOn) ++host.call_;
}

}  // namespace Varnis::EventTrigger
