#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "framework/core/threading/Executor.h"

namespace Varnis::Concurrent {

// Some threads that take work from one queue, oldest first. Work that fails is logged. Any thread may hand in
// work.
//
// Work at a fixed rate is queued at that rate, whether or not its last run has ended, so its runs can overlap
// when there are several threads.
//
// An executor that is destroyed without Shutdown still does the work that it was given; its threads end
// afterwards.
class ThreadExecutor : public Executor {
public:
    // Without threads no work ever runs.
    explicit ThreadExecutor(std::int32_t processorCount);

    Ref<Future> Execute(std::function<void()> command) override;
    Ref<Future> Schedule(std::function<void()> r, std::int32_t delay) override;
    Ref<Future> ScheduleAtFixedRate(std::function<void()> r, std::int32_t initial,
                                    std::int32_t period) override;

    // Cancels the queued work, waits for what runs and ends the threads. Later work never runs. Not for the
    // executor's own threads, which would wait for themselves.
    void Shutdown();

private:
    class WorkTask;
    class Workers;

    std::shared_ptr<Workers> workers_;
};

class SingleThreadExecutor : public ThreadExecutor {
public:
    SingleThreadExecutor() : ThreadExecutor(1) {}
};

}  // namespace Varnis::Concurrent
