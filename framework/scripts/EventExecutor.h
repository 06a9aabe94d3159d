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

// One event of a host. When one of its triggers fires, it fills its variables and tests its conditions. If
// all hold, the actions follow, perhaps after a delay; then the variables are those of the latest start.
//
// Once disposed of it does nothing, also in the middle of its own actions.
class EventExecutor : public Disposable, public std::enable_shared_from_this<EventExecutor> {
public:
    EventExecutor(Ref<IEventDataNode> data, EventHost& host);

    // Times of all events, and how many milliseconds a test or a run may take without a warning.
    static Statistics::TimeStatisticsRecoder& Statistics();
    static constexpr std::int64_t EXPECT_TEST_AND_DO_ACTION_TIME_MS = 10;

    const std::string& Name() const { return data_->GetEventName().Str(); }
    const IEventDataNode& Data() const { return *data_; }
    EventHost& Host() const { return host_; }

    // No time passes for the triggers and delayed actions of an event that is not active, and it refuses to
    // start. What waits for the delay of the event itself still happens.
    bool IsActive() const { return isActive_; }
    void SetIsActive(bool isActive);

    // Lets the triggers listen. Errors are like those of TestAndDoAction.
    void Start();
    // The delays and repetitions of all triggers begin anew.
    void ResetTimeTask();

    // What a trigger does. False when a condition does not hold. An error names the event, and has the error
    // of the node inside.
    bool TestAndDoAction(const Ref<EventArguments>& args);

    // A run begins and has ended. Others that follow it get its arguments.
    Varnis::Event<const Ref<EventArguments>&> OnActionBegin, OnActionEnd;

    // ---- Variables of the present run

    // A key that is null or empty changes nothing. Too many variables are an error.
    void SetLocalVar(const Text& key, const Value& value);
    // Null when there is no such variable.
    Value GetLocalVar(const Text& key) const { return localVars_.Get(key.Str()); }

    // For the host.
    HashMap<std::string, Value> Attributes;

    // ---- For triggers and actions

    // Starts the event after a delay and then by interval, as TimeTaskMS does.
    void ListenTime(const EventRun& run, float intervalSEC, float delaySEC, std::int32_t repeat);
    // Starts it whenever another one begins or ends. `event` belongs to that one.
    void Follow(Varnis::Event<const Ref<EventArguments>&>& event);
    // Waits while this event is not active.
    void DoLater(std::int32_t delayMS, std::function<void()> action);
    // Switches the event off, and raises an error, when it does too much.
    void Count(std::size_t steps);

protected:
    void Disposing() override;

private:
    using Timers = std::vector<Ref<TimeTaskMS>>;

    // Does it, and gives what it gives.
    template <class Do>
    auto NamedInErrors(Do what) const;
    bool Test(const EventRun& run);
    void Run(const EventRun& run);
    void AddTimer(Timers& timers, std::int32_t intervalMS, std::int32_t delayMS, std::int32_t repeat,
                  std::function<void()> action);
    [[noreturn]] void SwitchOff(std::string_view reason);
    // A trigger has fired.
    void Trigger(const Ref<Data::AbstractTrigger>& trigger, const Ref<EventArguments>& args);

    Ref<IEventDataNode> data_;
    EventHost& host_;
    bool isActive_;
    bool isRunning_ = false;
    std::uint64_t call_ = 0;  // of the host, in which this work was done
    std::size_t work_ = 0;
    HashMap<std::string, Value> localVars_;
    Timers timers_;
    Timers delayedRuns_;
    std::vector<Subscription> followed_;
    Ref<Data::AbstractTrigger> listening_;  // at the start
};

}  // namespace Varnis::EventTrigger
