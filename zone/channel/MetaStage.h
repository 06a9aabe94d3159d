#pragma once

#include <functional>
#include <type_traits>
#include <utility>

#include "framework/core/log/Logger.h"
#include "framework/core/pool/CollectionPool.h"
#include "framework/core/threading/MessageQueue.h"
#include "framework/core/threading/TaskExt.h"
#include "framework/core/time/TimeTaskQueue.h"
#include "zone/channel/MetaObject.h"

namespace Varnis::Meta::Layout {

// The top of a tree, which ticks it:
//
//     stage.AddObject(MakeRef<Lamp>());
//     stage.MainUpdate(elapsedMS);  // in every frame
//
// Errors of queued work, of timers and of the tree reach its Error event, or else the log, and never who
// calls MainUpdate.
class MetaStage : public MetaObjectContainer {
public:
    MetaStage();

    // By the name of its class.
    const Ref<Log::Logger>& Log() const;

    // Null when the object has a parent already.
    template <class V>
    Ref<V> AddObject(const Ref<V>& object) {
        return AddChild(object) ? object : Ref<V>();
    }

    // What is queued, what is due, and the tree. An error in the tree ends this tick of it.
    void MainUpdate(std::int32_t intervalMS);

    std::int32_t CurrentIntervalMS() const noexcept { return currentIntervalMS_; }
    // How many ticks there are in a second.
    float CurrentIntervalSEC() const noexcept { return currentIntervalSEC_; }

    // Runs in the next tick. Any thread may call these two. The second gives the result, or the error, which
    // nobody else hears of then.
    void QueueTask(std::function<void()> action) { tasks_.Enqueue(std::move(action)); }
    template <class Work>
    Task<std::invoke_result_t<Work&>> QueueTaskAsync(Work work) {
        const TaskCompletionSource<std::invoke_result_t<Work&>> source;
        QueueTask([source, work = std::move(work)] { TaskExt::TrySetCompletionFrom(source, Run(work)); });
        return source.GetTask();
    }

    // Timers of MainUpdate; see TimeTaskQueue.
    Ref<TimeTaskMS> AddTimeTask(std::int32_t intervalMS, std::int32_t delayMS, std::int32_t repeat,
                                TickHandler handler) {
        return timer_tasks_.AddTimeTask(intervalMS, delayMS, repeat, std::move(handler));
    }
    Ref<TimeTaskMS> AddTimeDelayMS(std::int32_t delayMS, TickHandler handler) {
        return timer_tasks_.AddTimeDelayMS(delayMS, std::move(handler));
    }
    Ref<TimeTaskMS> AddTimePeriodicMS(std::int32_t intervalMS, TickHandler handler) {
        return timer_tasks_.AddTimePeriodicMS(intervalMS, std::move(handler));
    }

protected:
    // What is queued is dropped.
    void Disposing() override;

private:
    template <class Work>
    static Task<std::invoke_result_t<Work&>> Run(Work work) {
        co_return work();
    }
    // Errors go to InvokeError.
    template <class Action>
    void Guard(Action action);

    mutable Ref<Log::Logger> log_;
    // Lent to the timers; the last to go.
    SingleThreadCollectionPool objectPool_;
    MessageQueue<std::function<void()>> tasks_;
    TimeTaskQueue timer_tasks_{objectPool_};
    std::int32_t currentIntervalMS_ = 0;
    float currentIntervalSEC_ = 0;
};

}  // namespace Varnis::Meta::Layout
