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

// Runs events: those of a scene, say, which know one another by name. It has their clock, their dice and the
// variables that they share.
//
//     EventHost host("market");
//     for (const auto& variable : *scene->EnvironmentVars)
//         host.SetEnvironmentVar(variable->GetKey(), variable->GetValue());
//     host.Bind(*scene->Events);
//     while (isOpen) host.Update(frame.PassedMS());
//
// Events come from files, and no file may hang the game. What an event does is counted, not timed: with more
// than MostWork in a tenth of a second of the host's clock it fails and is switched off, the same on every
// machine. So is one that piles up timers. Events that start each other without a delay fail instead of
// running in circles.
//
// One thread has the host and all its events.
class EventHost {
public:
    // In steps, of which each node takes one and a long text more: about ten milliseconds.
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

    // For people.
    const std::string& Name() const { return name_; }

    // Starts events. Each gets an EventExecutor. When the triggers of one fail, or its name is taken,
    // OnFailed hears of it, and all others start.
    template <class Events>
    void Bind(const Events& events) {
        std::vector<Ref<EventExecutor>> added;
        for (const auto& event : events) added.push_back(Add(MakeRef<EventExecutor>(event, *this)));
        // Now they find each other.
        for (const auto& event : added) Start(*event);
    }
    // In the order of their binding. Who is disposed of leaves.
    const std::vector<Ref<EventExecutor>>& Events() const { return events_; }
    // Null when there is none. Of several with one name, the first.
    Ref<EventExecutor> GetEditEvent(const Text& name) const { return names_.Get(name.Str()); }

    // Time goes on, and whatever is due happens.
    void Update(std::int32_t intervalMS);

    ValueNameSpace NameSpace;

    Random& RandomN() { return random_; }
    TimeTaskQueue& Timers() { return timers_; }

    // Null when there is no such variable.
    virtual Value GetEnvironmentVar(const Text& key) const { return variables_.Get(key.Str()); }
    virtual void SetEnvironmentVar(const Text& key, const Value& value);

    // ---- For who looks on

    // A trigger starts the event.
    virtual void OnTriggered(const EventExecutor&, const Ref<Data::AbstractTrigger>&) {}
    virtual void OnTested(const EventExecutor&, const Data::AbstractCondition&, bool /* holds */) {}
    virtual void OnDoing(const EventExecutor&, const Data::AbstractAction&) {}
    virtual void OnLocalVar(const EventExecutor&, const Text& /* key */, const Value&) {}
    // A start of triggers has failed, or what a timer has led to; or two events have one name. Writes it into
    // the log.
    virtual void OnFailed(const std::exception_ptr& error);

    // ---- For events

    // Lasts as long as a call into events. Their work is counted anew, unless this is inside of another call
    // or goes on with the last one.
    class Call {
    public:
        explicit Call(EventHost& host, bool goesOn = false);
        Call(const Call&) = delete;
        Call& operator=(const Call&) = delete;
        ~Call() { --host_.depth_; }

    private:
        EventHost& host_;
    };
    // It has been disposed of.
    void Forget(const Ref<EventExecutor>& event);
    // Changes when work is counted anew.
    std::uint64_t CallNumber() const { return call_; }

    // Where scripts keep their variables. Raises an Exception when there are too many.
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
    std::int32_t time_ = 0;  // since work was last counted anew
};

}  // namespace Varnis::EventTrigger
