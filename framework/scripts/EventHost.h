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
// Events come from files, and no file may hang the game. What an event does is counted: with more than
// MostWork in a tenth of a second it fails and is switched off. So is one that piles up timers. Events that
// start each other without a delay fail instead of running in circles.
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

    // Starts events. Each gets an EventExecutor; one whose name is taken raises DuplicateKeyException.
    template <class Events>
    void Bind(const Events& events) {
        std::vector<Ref<EventExecutor>> added;
        for (const auto& event : events) {
            added.push_back(MakeRef<EventExecutor>(event, *this));
            events_.Add(added.back()->Name(), added.back());
        }
        // Now they find each other.
        for (const auto& event : added) event->Start();
    }
    // In the order of their binding.
    auto Events() const { return events_.Values(); }
    // Null when there is none.
    Ref<EventExecutor> GetEditEvent(const Text& name) const { return events_.Get(name.Str()); }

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
    // What a timer has led to has failed. Writes it into the log.
    virtual void OnFailed(const std::exception_ptr& error);

    // ---- For events

    // Lasts as long as a call into events. The work of those inside of another one counts together.
    class Call {
    public:
        explicit Call(EventHost& host);
        Call(const Call&) = delete;
        Call& operator=(const Call&) = delete;
        ~Call() { --host_.depth_; }

    private:
        EventHost& host_;
    };
    // Changes with each call that is not inside of another one.
    std::uint64_t CallNumber() const { return call_; }

private:
    CollectionPool pool_;
    TimeTaskQueue timers_{pool_};
    Random random_;
    std::string name_;
    HashMap<std::string, Value> variables_;
    HashMap<std::string, Ref<EventExecutor>> events_;
    std::uint64_t call_ = 0;
    int depth_ = 0;
};

}  // namespace Varnis::EventTrigger
