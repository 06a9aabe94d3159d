#include "framework/scripts/EventExecutor.h"

#include <utility>

#include "base/geometry/numbers/Numbers.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/core/util/Clock.h"
#include "framework/core/util/Format.h"
#include "framework/scripts/EventHost.h"

namespace Varnis::EventTrigger {

namespace {

Log::Logger& Log() {
    static auto& log = *new Log::LazyLogger("EventTriggerAdapter");
    return log;
}

// Beginning a run, or a timer, counts like this many nodes.
constexpr std::size_t StepsOfStart = 100;

// Measures the time for which it lives.
class Stopwatch {
public:
    Stopwatch(const EventExecutor& event, std::string_view function) : event_(event), function_(function) {}
    Stopwatch(const Stopwatch&) = delete;
    Stopwatch& operator=(const Stopwatch&) = delete;
    ~Stopwatch() {
        auto& statistics = EventExecutor::Statistics();
        if (!statistics.Enable()) return;
        const std::int64_t elapsed = CUtils::TickTimeMS() - begin_;
        const std::string key = Format("scene event [{0}] at scene[{1}] -> event[{2}]", function_,
                                       event_.Host().Name(), event_.Name());
        statistics.LogTime(key, elapsed);
        if (elapsed > EventExecutor::EXPECT_TEST_AND_DO_ACTION_TIME_MS)
            Log().WarnFormat("{0} : stopwatch time {1} > {2}ms", key, elapsed,
                             EventExecutor::EXPECT_TEST_AND_DO_ACTION_TIME_MS);
    }

private:
    const EventExecutor& event_;
    std::string_view function_;
    std::int64_t begin_ = CUtils::TickTimeMS();
};

// Goes by index, because nodes may change the lists of their event while it runs.
template <class List, class Visit>
void ForEachNode(const List& list, Visit visit) {
    for (int i = 0; i < list->Count(); ++i) {
        const auto node = (*list)[i];
        if (node != nullptr && !visit(node)) return;
    }
}

}  // namespace

void EventRun::Do(const Ref<Data::AbstractAction>& action) const {
    if (event_->IsDisposed()) return;
    Count();
    event_->Host().OnDoing(*event_, *action);
    doing_ = &action;
    action->DoAction(*this);
}

std::int32_t EventRun::Draw(std::int32_t begin, std::int32_t end) const {
    return event_->Host().RandomN().Next(begin, end);
}

Value EventRun::ReadLocal(const Text& key) const {
    return event_->GetLocalVar(key);
}

Value EventRun::ReadEnvironment(const Text& key) const {
    return event_->Host().GetEnvironmentVar(key);
}

void EventRun::StoreLocal(const Text& key, const Value& value) const {
    event_->SetLocalVar(key, value);
}

void EventRun::StoreEnvironment(const Text& key, const Value& value) const {
    event_->Host().SetEnvironmentVar(key, value);
}

void EventRun::Count(std::size_t steps) const {
    event_->Count(steps);
}

EventExecutor::EventExecutor(Ref<IEventDataNode> data, EventHost& host)
    : data_(std::move(data)), host_(host), isActive_(data_->GetEventIsActive()) {}

Statistics::TimeStatisticsRecoder& EventExecutor::Statistics() {
    static auto& statistics = *new Statistics::TimeStatisticsRecoder("EventStatistics");
    return statistics;
}

void EventExecutor::SetIsActive(bool isActive) {
    isActive_ = isActive;
    for (const auto& timer : timers_) isActive ? timer->Resume() : timer->Pause();
}

void EventExecutor::SwitchOff(std::string_view reason) {
    SetIsActive(false);
    throw Exception(Format("\"{0}\" {1}, and is switched off", Name(), reason));
}

void EventExecutor::Count(std::size_t steps) {
    if (call_ != host_.CallNumber()) work_ = 0;
    call_ = host_.CallNumber();
    work_ += steps;
    if (work_ > host_.MostWork) SwitchOff("does too much at once");
}

template <class Do>
auto EventExecutor::NamedInErrors(Do what) const {
    try {
        return what();
    } catch (const std::exception& error) {
        throw Exception("EventTrigger:\"" + Name() + "\" Exception : " + error.what(),
                        std::current_exception());
    }
}

void EventExecutor::Start() {
    NamedInErrors([this] {
        const EventHost::Call call(host_);
        const EventRun run(shared_from_this(), MakeRef<EventArguments>());
        ForEachNode(data_->GetEventTriggers(), [&](const auto& trigger) {
            listening_ = trigger;
            trigger->Listen(run);
            return true;
        });
        listening_ = nullptr;
    });
}

void EventExecutor::ResetTimeTask() {
    for (const auto& timer : timers_) {
        timer->Reset();
        if (!isActive_) timer->Pause();
    }
}

void EventExecutor::Trigger(const Ref<Data::AbstractTrigger>& trigger, const Ref<EventArguments>& args) {
    if (isActive_ && !IsDisposed()) host_.OnTriggered(*this, trigger);
    TestAndDoAction(args);
}

bool EventExecutor::TestAndDoAction(const Ref<EventArguments>& args) {
    if (!isActive_ || IsDisposed()) return false;
    return NamedInErrors([&] {
        const EventHost::Call call(host_);
        const EventRun run(shared_from_this(), args);
        if (!Test(run)) return false;
        const std::int32_t delay = data_->GetEventDelayTimeMS();
        if (delay <= 0)
            Run(run);
        else
            AddTimer(delayedRuns_, 0, delay, 0, [this, args] { Run({shared_from_this(), args}); });
        return true;
    });
}

bool EventExecutor::Test(const EventRun& run) {
    const Stopwatch stopwatch(*this, "TestAndDoAction");
    run.Count(StepsOfStart);
    localVars_.Clear();
    const auto variables = data_->GetEventLocalVars();
    for (int i = 0; i < variables->Count(); ++i) {
        const auto variable = (*variables)[i];
        run.Count();
        run.CountText(variable->Key);
        SetLocalVar(variable->Key, variable->GetAbstractValue()->GetBoxed(run));
    }
    bool holds = true;
    ForEachNode(data_->GetEventConditions(), [&](const auto& condition) {
        run.Count();
        holds = condition->Test(run);
        host_.OnTested(*this, *condition, holds);
        return holds;
    });
    return holds;
}

void EventExecutor::Run(const EventRun& run) {
    if (isRunning_) throw Exception("\"" + Name() + "\" starts itself while it runs");
    const Stopwatch stopwatch(*this, "RunInternal");
    struct Running {
        explicit Running(bool& flag) : Flag(flag) { Flag = true; }
        ~Running() { Flag = false; }
        bool& Flag;
    } const running(isRunning_);
    OnActionBegin(run.Args());
    ForEachNode(data_->GetEventActions(), [&](const auto& action) {
        run.Do(action);
        return !IsDisposed();
    });
    OnActionEnd(run.Args());
}

void EventExecutor::SetLocalVar(const Text& key, const Value& value) {
    if (key.IsNullOrEmpty() || IsDisposed()) return;
    EventHost::Put(localVars_, key, value);
    host_.OnLocalVar(*this, key, value);
}

void EventExecutor::AddTimer(Timers& timers, std::int32_t intervalMS, std::int32_t delayMS,
                             std::int32_t repeat, std::function<void()> action) {
    Count(StepsOfStart);
    std::erase_if(timers, [](const auto& timer) { return timer->IsExit(); });
    if (timers.size() >= EventHost::MostTimers) SwitchOff("waits for too many timers");
    timers.push_back(host_.Timers().AddTimeTask(
        intervalMS, delayMS, repeat, [self = weak_from_this(), action = std::move(action)](TimeTaskMS&) {
            const auto event = self.lock();
            if (event == nullptr || event->IsDisposed()) return;
            const EventHost::Call call(event->host_);
            action();
        }));
}

void EventExecutor::ListenTime(const EventRun& run, float intervalSEC, float delaySEC, std::int32_t repeat) {
    listen_TimeTask(run.Args(), TruncateTo<std::int32_t>(intervalSEC * 1000),
                    TruncateTo<std::int32_t>(delaySEC * 1000), repeat,
                    [this, trigger = listening_](const auto& args) { Trigger(trigger, args); });
}

void EventExecutor::Follow(Varnis::Event<const Ref<EventArguments>&>& event) {
    followed_.push_back(event.Subscribe([self = weak_from_this(), trigger = listening_](const auto& args) {
        if (const auto follower = self.lock()) follower->Trigger(trigger, args);
    }));
}

void EventExecutor::listen_TimeTask(const Ref<EventArguments>& args, std::int32_t intervalMS,
                                    std::int32_t delayMS, std::int32_t repeat,
                                    std::function<void(const Ref<EventArguments>&)> handler) {
    AddTimer(timers_, intervalMS, delayMS, repeat, [args, handler = std::move(handler)] { handler(args); });
    if (!isActive_) timers_.back()->Pause();
}

void EventExecutor::Disposing() {
    // An error in one listener or node must not keep the others from their end. Data from outside may also
    // lack a whole list.
    const auto onError = [this](const std::exception_ptr& error) { host_.OnFailed(error); };
    OnDisposed.CallEach(onError, *this);
    const auto attempt = [&](const auto& action) {
        try {
            action();
        } catch (...) {
            onError(std::current_exception());
        }
    };
    const auto dispose = [&](const auto& node) {
        attempt([&] { node->Dispose(*this); });
        return true;
    };
    attempt([&] { ForEachNode(data_->GetEventTriggers(), dispose); });
    attempt([&] { ForEachNode(data_->GetEventConditions(), dispose); });
    attempt([&] { ForEachNode(data_->GetEventActions(), dispose); });
    followed_.clear();
    OnActionBegin.Clear();
    OnActionEnd.Clear();
    OnDisposed.Clear();
    for (const auto& timer : std::exchange(timers_, {})) timer->Dispose();
    for (const auto& timer : std::exchange(delayedRuns_, {})) timer->Dispose();
    Attributes.Clear();
    localVars_.Clear();
    // This comes last, because the host may hold the last reference to this event.
    host_.Forget(shared_from_this());
}

}  // namespace Varnis::EventTrigger
