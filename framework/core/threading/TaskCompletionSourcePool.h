#pragma once

#include <any>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "framework/core/base/Disposable.h"
#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/log/Logger.h"
#include "framework/core/pool/CollectionPool.h"
#include "framework/core/threading/Monitor.h"
#include "framework/core/threading/Task.h"
#include "framework/core/threading/WholeMilliseconds.h"
#include "framework/core/time/TimeTaskQueue.h"
#include "framework/core/types/TimeSpan.h"

namespace Varnis::Threading {

// Makes completion sources that are cancelled when nobody completes them in time. Time passes only in Update,
// which the owner calls from its own loop: handlers run there, and their errors reach the owner. Any thread
// may create sources and timers.
class TaskCompletionSourcePool : public Disposable {
public:
    // A source with this time-out is never cancelled.
    static constexpr TimeSpan InfiniteTimeSpan{-TimeSpan::TicksPerMillisecond};

    // `name` is the logger's. `pool` lends the temporary lists of each update and must outlive this object.
    TaskCompletionSourcePool(std::string_view name, AbstractCollectionPool& pool);

    // When the time runs out first, the source's task is cancelled, and a warning shows `name` and `stack`:
    // the call stack of the code that wanted the result, or null. Then `timeout` is called with the source. A
    // time-out below 1 ms never comes.
    template <class T>
    TaskCompletionSource<T> CreateTaskCompletionSource(
        std::string name, Text stack, TimeSpan timeoutMS,
        std::function<void(const TaskCompletionSource<T>&)> timeout = nullptr);

    // Calls `handler` once after the delay, or every interval without end. `state` becomes the UserData of
    // the returned task. Waits while another thread runs an update.
    Ref<TimeTaskMS> CreateTimeout(TimeSpan delayMS, TickHandler handler, std::any state = {});
    Ref<TimeTaskMS> CreateTimer(TimeSpan intervalMS, TickHandler handler, std::any state = {});

    // Lets the time since the last update pass for all timers; the first update only notes the time.
    void Update();

protected:
    // Makes the calls that are due already and drops the other timers. Sources whose time is not over stay
    // pending.
    void Disposing() override;

    struct Updates {
        // Held by each update, its handlers included.
        Monitor Lock;
        bool Stopped = false;
    };
    // After this no update begins, and none runs but on the calling thread.
    void StopUpdates();

    const std::shared_ptr<Updates> updates_ = std::make_shared<Updates>();

private:
    static void WarnOfTimeout(Log::Logger& log, const std::string& name, const Text& stack);

    const Ref<Log::Logger> log_;
    TimeTaskQueue timeTasks_;
    std::int64_t lastUpdateTime_ = 0;  // by TickTimeMS; 0 before the first update
};

// Updates itself on the thread pool, every `intervalMS`, and logs the errors of its handlers. There is one
// update at a time, so a handler that blocks holds up every other time-out. Any thread must be able to use
// `pool`. Dispose and the destructor wait for an update in progress.
class TimerTaskCompletionSourcePool : public TaskCompletionSourcePool {
public:
    TimerTaskCompletionSourcePool(std::string_view name, AbstractCollectionPool& pool,
                                  std::int32_t intervalMS);
    ~TimerTaskCompletionSourcePool() override { StopUpdates(); }

private:
    void OnTick();
};

template <class T>
TaskCompletionSource<T> TaskCompletionSourcePool::CreateTaskCompletionSource(
    std::string name, Text stack, TimeSpan timeoutMS,
    std::function<void(const TaskCompletionSource<T>&)> timeout) {
    const TaskCompletionSource<T> source;
    if (timeoutMS == InfiniteTimeSpan) return source;
    const Ref<TimeTaskMS> timer =
        timeTasks_.AddTimeDelayMS(WholeMilliseconds(timeoutMS).count(),
                                  [log = log_, source, name = std::move(name), stack = std::move(stack),
                                   timeout = std::move(timeout)](TimeTaskMS&) {
                                      if (source.TrySetCanceled()) WarnOfTimeout(*log, name, stack);
                                      if (timeout) timeout(source);
                                  });
    // The timer holds the source, so the source must not hold the timer.
    source.GetTask().OnComplete([timer = std::weak_ptr(timer.Shared())](const Task<T>&) {
        if (const auto pending = timer.lock()) pending->Dispose();
    });
    return source;
}

}  // namespace Varnis::Threading
