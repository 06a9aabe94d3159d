/*
 * Checks that the pool runs work on other threads, returns results and failures through tasks,
 * grows when its threads block, and serves delays and repeated calls. Most tests start some work
 * and block the test thread with WaitForResult until its outcome is there. The pool is used
 * through static calls, so threads started by one test may still be idle in the next.
 */
#include <atomic>
#include <chrono>
#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <sys/resource.h>
#include <thread>
#include <vector>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/threading/TaskExt.h"
#include "framework/core/threading/ThreadPool.h"

using namespace std::chrono_literals;
using namespace Varnis;

TEST(ThreadPoolThreads, RunsWorkElsewhereAndHandsBackItsOutcome) {
    const auto caller = std::this_thread::get_id();
    EXPECT_NE(TaskExt::WaitForResult(ThreadPool::Run([] { return std::this_thread::get_id(); })), caller);
    EXPECT_THROW(TaskExt::WaitForResult(ThreadPool::Run([] { throw IOException(); })), IOException);

    const TaskCompletionSource<int> source;
    // The function itself returns a task, yet Run gives a plain Task<int> that ends with the inner
    // one. The argument is moved into the pool, and its value is copied for the delayed part,
    // giving 6 + 1 = 7.
    const Task<int> task = ThreadPool::Run(
        [](const std::unique_ptr<int>& added) -> Task<int> {
            return ThreadPool::RunAfter(1ms, [added = *added] { return added + 1; });
        },
        std::make_unique<int>(6));
    EXPECT_EQ(TaskExt::WaitForResult(task), 7);
}

// Each call waits for the next one, so all of them need a thread at the same time.
TEST(ThreadPoolThreads, BlockingWorkDoesNotHoldUpTheRest) {
    const std::function<int(int)> nested = [&](int depth) {
        return depth == 0 ? 0 : 1 + TaskExt::WaitForResult(ThreadPool::Run(nested, depth - 1));
    };
    // The pool gets 20 calls, for the depths 19 to 0, and each but the last blocks its thread. A
    // pool with a smaller fixed number of threads would hang.
    EXPECT_EQ(nested(20), 20);
}

TEST(ThreadPoolThreads, DelaysEndInTheOrderOfTheirTimes) {
    const auto start = std::chrono::steady_clock::now();
    // The longer delay begins first, so the pool must accept an earlier time while a later one is
    // pending. Only lower bounds are checked, as a busy machine may wake up late.
    const Task<> late = ThreadPool::Delay(40ms);
    const Task<> early = ThreadPool::Delay(20ms);
    TaskExt::WaitForResult(early);
    EXPECT_GE(std::chrono::steady_clock::now() - start, 20ms);
    TaskExt::WaitForResult(late);
    EXPECT_GE(std::chrono::steady_clock::now() - start, 40ms);
}

TEST(ThreadPoolThreads, RepeatsUntilTheAnswerIsNoOrThereIsNoPeriod) {
    const auto callsOf = [](std::chrono::milliseconds period) {
        const TaskCompletionSource<> ended;
        const auto calls = std::make_shared<std::atomic<int>>(0);
        // After the last call the pool destroys the function, and with it the last copy of `end`.
        const auto end = std::shared_ptr<void>(nullptr, [ended](void*) { ended.SetResult(); });
        ThreadPool::Repeat([calls, end] { return ++*calls < 3; }, 0ms, period);
        return std::pair(ended.GetTask(), calls);
    };
    // With a period of 1 ms the third call returns false and ends the repetition. With 0 or -1
    // there is one call, although it returns true.
    for (const auto& [period, expected] : {std::pair(1ms, 3), std::pair(0ms, 1), std::pair(-1ms, 1)}) {
        const auto [ended, calls] = callsOf(period);
        TaskExt::WaitForResult(ended);
        EXPECT_EQ(*calls, expected);
    }
}

TEST(ThreadPoolThreads, ATimerWakesOneThread) {
    // Makes the pool start sixteen threads, which are idle afterwards.
    std::vector<Task<>> tasks;
    // The sleeps overlap, so no thread is free for the next piece of work.
    for (int i = 0; i < 16; ++i) tasks.push_back(ThreadPool::Run([] { std::this_thread::sleep_for(20ms); }));
    for (const Task<>& task : tasks) TaskExt::WaitForResult(task);

    // Counts how often threads of the whole process gave up the processor by waiting.
    const auto wakeUps = [] {
        rusage usage;
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_nvcsw;
    };
    constexpr int Ticks = 100;
    const long before = wakeUps();
    const TaskCompletionSource<> ended;
    ThreadPool::Repeat(
        [ended, left = Ticks]() mutable {
            if (--left == 0) ended.SetResult();
            return left > 0;
        },
        1ms, 1ms);
    TaskExt::WaitForResult(ended.GetTask());
    // Allows 500 switches for 100 ticks. Waking all sixteen threads for each tick would cause
    // about 1600.
    EXPECT_LT(wakeUps() - before, 5 * Ticks);
}

TEST(ThreadPoolThreads, ErrorsOfPostedActionsReachTheFailureHandler) {
    const TaskCompletionSource<std::string> reported;
    SetTaskFailureHandler([reported](std::exception_ptr failure) {
        // The handler may be called more than once, and SetResult would throw on the second call.
        reported.TrySetResult(ExceptionExt::ErrorOf(failure).what());
    });
    ThreadPool::Post([] { throw IOException("posted"); });
    EXPECT_EQ(TaskExt::WaitForResult(reported.GetTask()), "posted");
    // The handler is global and would otherwise stay in place for later tests.
    SetTaskFailureHandler(nullptr);
}
