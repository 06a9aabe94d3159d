#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/events/Event.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/diag/TimeStatisticsRecoder.h"
#include "framework/core/time/TimeTaskMS.h"
#include "framework/scripts/EventNodes.schema.h"

namespace Varnis::EventTrigger {

class EventHost;

// One event of a host. When one of its triggers fires, the event fills its variables and tests its
// conditions. If all of them hold, the actions follow, perhaps after a delay. Delayed actions see the
// variables of the latest start.
//
// After its end (Dispose) an event does nothing any more, not even the rest of its actions.
class EventExecutor : public Disposable, public std::enable_shared_from_this<EventExecutor> {
public:
    EventExecutor(Ref<IEventDataNode> data, EventHost& host);

    // The times that all events take. While this is enabled, a test or a run that takes longer than
    // EXPECT_TEST_AND_DO_ACTION_TIME_MS gets a warning in the log.
    static Statistics::TimeStatisticsRecoder& Statistics();
    static constexpr std::int64_t EXPECT_TEST_AND_DO_ACTION_TIME_MS = 10;

    const std::string& Name() const { return data_->GetEventName().Str(); }
    const IEventDataNode& Data() const { return *data_; }
    EventHost& Host() const { return host_; }

    // An event that is not active does not start, and its triggers and delayed actions wait until it is
    // active again. Only a run that waits for the delay of the event itself still takes place.
    bool IsActive() const { return isActive_; }
    void SetIsActive(bool isActive);

    // Lets the triggers listen. An error is raised as by TestAndDoAction.
    void Start();
    // Begins the delays and repetitions of all triggers anew.
    void ResetTimeTask();

    // Starts the event, as a trigger does. False when the event is not active or a condition does not hold.
    // An error names the event, and has the error of the node inside.
    bool TestAndDoAction(const Ref<EventArguments>& args);

    // Raised when a run begins, and when it has ended. Events that follow this one get its arguments.
    Varnis::Event<const Ref<EventArguments>&> OnActionBegin, OnActionEnd;
    // Raised when this event ends, before its nodes hear of it.
    Varnis::Event<EventExecutor&> OnDisposed;

    // ---- Variables of the present run

    // Does nothing when the key is null or empty. Too many variables are an error.
    void SetLocalVar(const Text& key, const Value& value);
    // Null when there is no such variable.
    Value GetLocalVar(const Text& key) const { return localVars_.Get(key.Str()); }

    // Free for use by the host.
    HashMap<std::string, Value> Attributes;

    // ---- For triggers and actions

    // Starts the event after a delay and then at intervals, as TimeTaskMS does.
    void ListenTime(const EventRun& run, float intervalSEC, float delaySEC, std::int32_t repeat);
    // Starts this event whenever another one begins or ends. `event` is OnActionBegin or OnActionEnd of the
    // other one.
    void Follow(Varnis::Event<const Ref<EventArguments>&>& event);
    // Calls the handler after a delay and then at intervals, as TimeTaskMS does. The time stands still while
    // this event is not active.
    void listen_TimeTask(const Ref<EventArguments>& args, std::int32_t intervalMS, std::int32_t delayMS,
                         std::int32_t repeat, std::function<void(const Ref<EventArguments>&)> handler);
    // Counts work. If the event does too much, it is switched off, and an error is raised.
    void Count(std::size_t steps);

protected:
    void Disposing() override;

private:
    using Timers = std::vector<Ref<TimeTaskMS>>;

    // Calls `what` and gives its result. An error is raised again with the name of this event.
    template <class Do>
    auto NamedInErrors(Do what) const;
    bool Test(const EventRun& run);
    void Run(const EventRun& run);
    void AddTimer(Timers& timers, std::int32_t intervalMS, std::int32_t delayMS, std::int32_t repeat,
                  std::function<void()> action);
    [[noreturn]] void SwitchOff(std::string_view reason);
    // Called when a trigger has fired.
    void Trigger(const Ref<Data::AbstractTrigger>& trigger, const Ref<EventArguments>& args);

    Ref<IEventDataNode> data_;
    EventHost& host_;
    bool isActive_;
    bool isRunning_ = false;
    std::uint64_t call_ = 0;  // the host's CallNumber when `work_` was counted
    std::size_t work_ = 0;
    HashMap<std::string, Value> localVars_;
    Timers timers_;
    Timers delayedRuns_;
    std::vector<Subscription> followed_;
    Ref<Data::AbstractTrigger> listening_;  // the trigger that begins to listen at this moment
};

}  // namespace Varnis::EventTrigger
