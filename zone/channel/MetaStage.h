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
// Errors in queued work, in timers and in the tree raise the Error event or, without a listener, are logged.
// MainUpdate itself never throws.
class MetaStage : public MetaObjectContainer {
public:
    MetaStage();

    // A logger with the name of the class.
    const Ref<Log::Logger>& Log() const;

    // Null if the object already has a parent.
    template <class V>
    Ref<V> AddObject(const Ref<V>& object) {
        return object && object->Parent() == nullptr && AddChild(object) ? object : Ref<V>();
    }

    // Runs the queued work and the timers that are due, and updates the tree. An error in the tree ends its
    // update for this tick.
    void MainUpdate(std::int32_t intervalMS);

    std::int32_t CurrentIntervalMS() const noexcept { return currentIntervalMS_; }
    // The number of ticks in a second.
    float CurrentIntervalSEC() const noexcept { return currentIntervalSEC_; }

    // Runs the work in the next tick. Any thread may call these two functions. The task of QueueTaskAsync
    // gets the result or the error, which is not reported elsewhere.
    void QueueTask(std::function<void()> action) { tasks_.Enqueue(std::move(action)); }
    template <class Work>
    Task<std::invoke_result_t<Work&>> QueueTaskAsync(Work work) {
        const TaskCompletionSource<std::invoke_result_t<Work&>> source;
        QueueTask([source, work = std::move(work)] { TaskExt::TrySetCompletionFrom(source, Run(work)); });
        return source.GetTask();
    }

    // Timers that run in MainUpdate; see TimeTaskQueue.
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
    // Drops the queued work.
    void Disposing() override;

private:
    friend MetaObject;

    template <class Work>
    static Task<std::invoke_result_t<Work&>> Run(Work work) {
        co_return work();
    }
    // Passes errors on to InvokeError.
    template <class Action>
    void Guard(Action action);

    mutable Ref<Log::Logger> log_;
    // Used by timer_tasks_, and therefore destroyed after it.
    SingleThreadCollectionPool objectPool_;
    MessageQueue<std::function<void()>> tasks_;
    TimeTaskQueue timer_tasks_{objectPool_};
    std::int32_t currentIntervalMS_ = 0;
    float currentIntervalSEC_ = 0;
};

}  // namespace Varnis::Meta::Layout
