/*
 * Checks in which order and on which thread an executor runs its work, and what becomes of work
 * that fails, is cancelled, is scheduled for later or is still queued at the end. To avoid
 * depending on luck, the tests first occupy the threads with work that waits for a task, then
 * queue or cancel more, and complete that task last. Failures are read from the recorded log.
 */
#include <atomic>
#include <chrono>
#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "framework/core/threading/TaskExt.h"
#include "framework/core/threading/ThreadExecutor.h"
#include "tests/framework/core/threading/RecordedLog.h"

using namespace std::chrono_literals;
using namespace Varnis;
using namespace Varnis::Concurrent;

namespace {

using Entries = std::vector<std::string>;

// Waits until all work that was queued before has run.
void Flush(Executor& executor) {
    // Relies on an executor with one thread, which runs its work in order. With more threads this
    // marker could end while earlier work is still running.
    const TaskCompletionSource<> done;
    executor.Execute([done] { done.SetResult(); });
    TaskExt::WaitForResult(done.GetTask());
}

}  // namespace

TEST(ThreadExecutorThreads, OneThreadRunsWorkInOrderAndOutlivesFailures) {
    RecordedLog::Take();
    SingleThreadExecutor executor;
    const TaskCompletionSource<> gate;
    std::string order;
    std::vector<std::thread::id> threads;
    const auto add = [&](char name) {
        return [&, name] {
            order += name;
            threads.push_back(std::this_thread::get_id());
            if (name == 'b') throw IOException("b");
        };
    };
    // Keeps the only thread busy, so that '!' is still queued when it is cancelled. This work
    // takes the first ID, which is why 'a' has 2 and 'b' has 3.
    executor.Execute([&] { TaskExt::WaitForResult(gate.GetTask()); });
    const Ref<Future> a = executor.Execute(add('a'));
    const Ref<Future> b = executor.Execute(add('b'));
    const Ref<Future> cancelled = executor.Execute(add('!'));
    executor.Execute(add('c'));
    EXPECT_EQ(a->ID(), 2);
    EXPECT_EQ(b->ID(), 3);
    EXPECT_FALSE(cancelled->IsCancelled());
    EXPECT_TRUE(cancelled->Cancel() && cancelled->IsCancelled());
    gate.SetResult();
    Flush(executor);
    EXPECT_EQ(order, "abc");
    EXPECT_EQ(threads, std::vector(3, threads[0]));
    EXPECT_NE(threads[0], std::this_thread::get_id());
    // The failure of 'b' is logged, and the same thread goes on with 'c'.
    EXPECT_EQ(RecordedLog::Take(), Entries{"ERROR ThreadExecutor - b"});
}

TEST(ThreadExecutorThreads, ShutdownWaitsForRunningWorkAndDropsTheRest) {
    RecordedLog::Take();
    ThreadExecutor executor(2);
    const TaskCompletionSource<Ref<Future>> last;
    std::atomic<int> begun = 0;
    std::atomic<int> ended = 0;
    for (int i = 0; i < 2; ++i) {
        executor.Execute([&] {
            ++begun;
            const Ref<Future> queued = TaskExt::WaitForResult(last.GetTask());
            // The queued work is cancelled only after Shutdown has begun.
            while (!queued->IsCancelled()) std::this_thread::yield();
            ++ended;
        });
    }
    while (begun < 2) std::this_thread::yield();
    // Both threads are occupied by now, so this work has to stay in the queue. If it ran, `begun`
    // would become 3.
    last.SetResult(executor.Execute([&] { ++begun; }));
    executor.Shutdown();
    // Shutdown returns only after the running work has ended.
    EXPECT_EQ(ended, 2);
    // Work added after the shutdown is dropped without an exception, and a second shutdown does no
    // harm.
    executor.Execute([&] { ++begun; });
    executor.Schedule([&] { ++begun; }, 0);
    executor.Shutdown();
    EXPECT_EQ(begun, 2);
    EXPECT_EQ(RecordedLog::Take().front(), "DEBUG ThreadExecutor - processors shutting down ...");
}

TEST(ThreadExecutorThreads, ScheduledWorkRunsAfterItsTimeUntilItIsCancelled) {
    SingleThreadExecutor executor;
    const auto start = std::chrono::steady_clock::now();
    std::atomic<int> once = 0;
    std::atomic<int> often = 0;
    const Ref<Future> rate = executor.ScheduleAtFixedRate([&] { ++often; }, 0, 1);
    const TaskCompletionSource<> cancelled;
    // Blocks the only thread, so that the next work is cancelled before it can run. Had it run,
    // `once` would not be 1 at the end.
    executor.Execute([cancelled] { TaskExt::WaitForResult(cancelled.GetTask()); });
    executor.Schedule([&] { once += 100; }, 5)->Cancel();
    cancelled.SetResult();
    executor.Schedule([&] { ++once; }, 10);
    while (once == 0 || often < 3) std::this_thread::sleep_for(1ms);
    EXPECT_GE(std::chrono::steady_clock::now() - start, 10ms);
    rate->Cancel();
    // A run that had begun before the cancelling is over after this, so `runs` is the final count.
    Flush(executor);
    const int runs = often;
    std::this_thread::sleep_for(5ms);
    EXPECT_EQ(often, runs);
    EXPECT_EQ(once, 1);
    // The counters are declared after the executor and destroyed before it, so its work has to end
    // here.
    executor.Shutdown();
}

TEST(ThreadExecutorThreads, WorkOutlivesItsExecutorAndIsNotKeptAfterwards) {
    const TaskCompletionSource<> gone;
    const TaskCompletionSource<> done;
    auto probe = std::make_shared<int>(0);
    const std::weak_ptr<int> kept = probe;
    {
        SingleThreadExecutor executor;
        // Is still waiting when the executor is destroyed. `gone` is completed only afterwards, so
        // a destructor that waited for this work would hang.
        executor.Execute([gone] { TaskExt::WaitForResult(gone.GetTask()); });
        executor.Schedule([probe = std::move(probe), done] { done.SetResult(); }, 1);
    }
    gone.SetResult();
    // The work signals `done` while it still holds its copy of `probe`, so the release has to be
    // awaited separately.
    TaskExt::WaitForResult(done.GetTask());
    while (!kept.expired()) std::this_thread::yield();
}

TEST(ThreadExecutorThreads, WithoutThreadsNothingRuns) {
    const auto probe = std::make_shared<int>(0);
    {
        // With no threads the work stays queued until the executor goes. It is then destroyed
        // without a run, which releases its copy of `probe`.
        ThreadExecutor executor(0);
        executor.Execute([probe] { ++*probe; });
        executor.Schedule([] {}, 0);
    }
    while (probe.use_count() > 1) std::this_thread::yield();
    EXPECT_EQ(*probe, 0);
}
