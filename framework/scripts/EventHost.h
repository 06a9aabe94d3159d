#pragma once

#include <cstddef>
#include <cstdint>
#include <exception>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/pool/CollectionPool.h"
#include "framework/core/time/TimeTaskQueue.h"
#include "framework/core/util/Random.h"
#include "framework/scripts/EventExecutor.h"
#include "framework/scripts/ValueNameSpace.h"

namespace Varnis::EventTrigger {

// Runs events that can find each other by name, such as those of a scene. The host has their clock, their
// random numbers, and the variables that they share.
//
//     EventHost host("market");
//     for (const auto& variable : *scene->EnvironmentVars)
//         host.SetEnvironmentVar(variable->GetKey(), variable->GetValue());
//     host.Bind(*scene->Events);
//     while (isOpen) host.Update(frame.PassedMS());
//
// Events come from files, and no file may hang the game. What an event does is counted, not timed: an event
// that does more than MostWork in a tenth of a second of the host's clock fails and is switched off, on every
// machine at the same point. The same happens to an event that has too many timers. Events that start each
// other without a delay fail instead of running in circles.
//
// Only one thread may use a host and its events.
class EventHost {
public:
    // In steps. Each node takes one step, and more for a long text. This many take about ten milliseconds.
    std::size_t MostWork = 1'000'000;
    static constexpr std::size_t MostTimers = 1'000;  // of one event
    static constexpr int MostVariables = 2'000;

    explicit EventHost(std::string name, Random random = Random())
        : random_(std::move(random)), name_(std::move(name)) {
        timers_.OnError.Add([this](const std::exception_ptr& error) { OnFailed(error); });
    }
    EventHost(const EventHost&) = delete;
    EventHost& operator=(const EventHost&) = delete;
    // Disposes of all events.
    virtual ~EventHost();

    // Shown in the log.
    const std::string& Name() const { return name_; }

    // Starts events, each with an EventExecutor of its own. OnFailed is called for an event whose triggers
    // fail, or whose name is taken. All the others start.
    template <class Events>
    void Bind(const Events& events) {
        std::vector<Ref<EventExecutor>> added;
        for (const auto& event : events) added.push_back(Add(MakeRef<EventExecutor>(event, *this)));
        // Only now can triggers find the other events.
        for (const auto& event : added) Start(*event);
    }
    // In the order of their binding. An event that is disposed leaves the list.
    const std::vector<Ref<EventExecutor>>& Events() const { return events_; }
    // Null when there is no such event. If several have the same name, the first one.
    Ref<EventExecutor> GetEditEvent(const Text& name) const { return names_.Get(name.Str()); }

    // Lets time pass. Whatever is due happens.
    void Update(std::int32_t intervalMS);

    ValueNameSpace NameSpace;

    Random& RandomN() { return random_; }
    TimeTaskQueue& Timers() { return timers_; }

    // Null when there is no such variable.
    virtual Value GetEnvironmentVar(const Text& key) const { return variables_.Get(key.Str()); }
    virtual void SetEnvironmentVar(const Text& key, const Value& value);

    // ---- For those who observe events

    // Called when a trigger starts an event.
    virtual void OnTriggered(const EventExecutor&, const Ref<Data::AbstractTrigger>&) {}
    virtual void OnTested(const EventExecutor&, const Data::AbstractCondition&, bool /* holds */) {}
    virtual void OnDoing(const EventExecutor&, const Data::AbstractAction&) {}
    virtual void OnLocalVar(const EventExecutor&, const Text& /* key */, const Value&) {}
    // Called when triggers cannot begin to listen, when something that a timer has started fails, and when
    // two events have the same name. Writes the error into the log.
    virtual void OnFailed(const std::exception_ptr& error);

    // ---- For events

    // Exists while the host calls its events. Their work is counted anew from here, except inside another
    // call, or when `goesOn` is set and the count of the last call continues.
    class Call {
    public:
        explicit Call(EventHost& host, bool goesOn = false);
        Call(const Call&) = delete;
        Call& operator=(const Call&) = delete;
        ~Call() { --host_.depth_; }

    private:
        EventHost& host_;
    };
    // To be called by an event that was disposed.
    void Forget(const Ref<EventExecutor>& event);
    // Changes whenever work is counted anew.
    std::uint64_t CallNumber() const { return call_; }

    // Stores a variable of a script. Raises an Exception when there are too many.
    static void Put(HashMap<std::string, Value>& variables, const Text& key, const Value& value);

private:
    Ref<EventExecutor> Add(Ref<EventExecutor> event);
    void Start(EventExecutor& event);

    CollectionPool pool_;
    TimeTaskQueue timers_{pool_};
    Random random_;
    std::string name_;
    HashMap<std::string, Value> variables_;
    std::vector<Ref<EventExecutor>> events_;
    HashMap<std::string, Ref<EventExecutor>> names_;
    std::uint64_t call_ = 0;
    int depth_ = 0;
    std::int32_t time_ = 0;  // in milliseconds, since work was last counted anew
};

}  // namespace Varnis::EventTrigger
