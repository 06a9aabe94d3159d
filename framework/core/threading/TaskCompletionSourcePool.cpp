#include "framework/core/threading/TaskCompletionSourcePool.h"

#include <chrono>
#include <mutex>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/util/Clock.h"

namespace Varnis::Threading {

TaskCompletionSourcePool::TaskCompletionSourcePool(std::string_view name, AbstractCollectionPool& pool)
    : log_(Log::LoggerFactory::GetLogger(name)), timeTasks_(pool) {}

Ref<TimeTaskMS> TaskCompletionSourcePool::CreateTimeout(TimeSpan delayMS, TickHandler handler,
                                                        std::any state) {
    const std::scoped_lock lock(updates_->Lock);
    const Ref<TimeTaskMS> task =
        timeTasks_.AddTimeDelayMS(WholeMilliseconds(delayMS).count(), std::move(handler));
    task->UserData = std::move(state);
    return task;
}

Ref<TimeTaskMS> TaskCompletionSourcePool::CreateTimer(TimeSpan intervalMS, TickHandler handler,
                                                      std::any state) {
    const std::scoped_lock lock(updates_->Lock);
    const Ref<TimeTaskMS> task =
        timeTasks_.AddTimePeriodicMS(WholeMilliseconds(intervalMS).count(), std::move(handler));
    task->UserData = std::move(state);
    return task;
}

void TaskCompletionSourcePool::Update() {
    const std::scoped_lock lock(updates_->Lock);
    if (updates_->Stopped) return;
    const std::int64_t now = CUtils::TickTimeMS();
    if (lastUpdateTime_ == 0) lastUpdateTime_ = now;
    const auto intervalMS = static_cast<std::int32_t>(now - lastUpdateTime_);
    lastUpdateTime_ = now;
    timeTasks_.Update(intervalMS);
}

void TaskCompletionSourcePool::Disposing() {
    StopUpdates();
    timeTasks_.CleanInvoke();
    timeTasks_.Dispose();
}

void TaskCompletionSourcePool::StopUpdates() {
    const std::scoped_lock lock(updates_->Lock);
    updates_->Stopped = true;
}

void TaskCompletionSourcePool::WarnOfTimeout(Log::Logger& log, const std::string& name, const Text& stack) {
    log.Warn(name + " : Async Task Timeout, Canceled!!!\n" + stack.Str());
}

TimerTaskCompletionSourcePool::TimerTaskCompletionSourcePool(std::string_view name,
                                                             AbstractCollectionPool& pool,
                                                             std::int32_t intervalMS)
    : TaskCompletionSourcePool(name, pool) {
    ThreadPool::Repeat(
        [this, updates = updates_] {
            const std::scoped_lock lock(updates->Lock);
            if (!updates->Stopped) OnTick();
            return !updates->Stopped;
        },
        std::chrono::milliseconds(0), std::chrono::milliseconds(intervalMS));
}

void TimerTaskCompletionSourcePool::OnTick() {
    try {
        Update();
    } catch (...) {
        ExceptionExt::PrintStackTrace(std::current_exception());
    }
}

}  // namespace Varnis::Threading
