/*
 * Checks pools that hand out task completion sources with a time limit and cancel those not
 * completed in time. In the fixture, time passes for the pool when Update is called, so the tests
 * sleep and then update by hand. TimerTaskCompletionSourcePool does this by itself on a timer.
 * Each timeout writes a warning, which the tests read back through RecordedLog.
 */
#include <any>
#include <atomic>
#include <chrono>
#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "framework/core/threading/TaskCompletionSourcePool.h"
#include "framework/core/threading/TaskExt.h"
#include "framework/core/util/Clock.h"
#include "tests/framework/core/threading/RecordedLog.h"

using namespace std::chrono_literals;
using namespace Varnis;
using namespace Varnis::Threading;

namespace {

using Entries = std::vector<std::string>;

TimeSpan Milliseconds(int count) {
    return TimeSpan::FromMilliseconds(count);
}

class TaskCompletionSourcePoolTest : public testing::Test {
protected:
    TaskCompletionSourcePoolTest() {
        // A time of 0 would mean that there was no update yet.
        while (CUtils::TickTimeMS() == 0) std::this_thread::sleep_for(1ms);
        // The limits count from an update, so each test starts with a current one.
        sources.Update();
        // Drops entries that earlier tests left behind, because the log is shared by the whole
        // program.
        RecordedLog::Take();
    }

    void UpdateAfter(std::chrono::milliseconds time) {
        std::this_thread::sleep_for(time);
        sources.Update();
    }

    SingleThreadCollectionPool lists;
    // Uses `lists`, so it is declared after it and destroyed before it.
    TaskCompletionSourcePool sources{"requests", lists};
};

}  // namespace

TEST_F(TaskCompletionSourcePoolTest, OnlyWhatIsNotCompletedInTimeIsCancelled) {
    Entries timeouts;
    const auto create = [&](const std::string& name, Text stack, TimeSpan time) {
        // The callback runs long after this call, so it keeps its own copy of `name`, while
        // `timeouts` lives as long as the test.
        return sources.CreateTaskCompletionSource<int>(
            name, stack, time, [&timeouts, name](const TaskCompletionSource<int>& source) {
                timeouts.push_back(name + (source.GetTask().IsCanceled() ? " canceled" : ""));
            });
    };
    const auto late = create("late", "   at Login", Milliseconds(2));
    const auto lateToo = sources.CreateTaskCompletionSource<int>("late too", nullptr, Milliseconds(2));
    const auto completed = create("completed", nullptr, Milliseconds(2));
    // None of these may end here: an hour is far off, and an infinite, zero or negative time, or
    // one tick less than a millisecond, sets no limit.
    const std::vector pending = {
        create("long", nullptr, Milliseconds(3'600'000)),
        create("infinite", nullptr, TaskCompletionSourcePool::InfiniteTimeSpan),
        create("zero", nullptr, TimeSpan()),
        create("negative", nullptr, Milliseconds(-2)),
        create("too short", nullptr, TimeSpan(TimeSpan::TicksPerMillisecond - 1)),
    };
    completed.SetResult(7);
    UpdateAfter(3ms);
    EXPECT_TRUE(late.GetTask().IsCanceled() && lateToo.GetTask().IsCanceled());
    EXPECT_EQ(completed.GetTask().GetResult(), 7);
    for (const auto& source : pending) EXPECT_FALSE(source.GetTask().IsCompleted());
    // The callback ran for the late source alone, and the suffix shows that its task was already
    // cancelled at that moment.
    EXPECT_EQ(timeouts, Entries{"late canceled"});
    // The stack given at creation follows the message on a new line. With a null stack the entry
    // ends after the line break.
    EXPECT_EQ(RecordedLog::Take(),
              (Entries{"WARNNING requests - late : Async Task Timeout, Canceled!!!\n   at Login",
                       "WARNNING requests - late too : Async Task Timeout, Canceled!!!\n"}));
}

TEST_F(TaskCompletionSourcePoolTest, TimeBeforeTheFirstUpdateDoesNotCount) {
    TaskCompletionSourcePool fresh("fresh", lists);
    const auto source = fresh.CreateTaskCompletionSource<int>("", nullptr, Milliseconds(2));
    // Sleeps longer than the limit of 2 ms, but the pool has not been updated yet, so its first
    // update finds no time used up.
    std::this_thread::sleep_for(3ms);
    fresh.Update();
    EXPECT_FALSE(source.GetTask().IsCompleted());
}

TEST_F(TaskCompletionSourcePoolTest, TimersFindTheirState) {
    std::string order;
    const auto handler = [&](TimeTaskMS& task) { order += std::any_cast<char>(task.UserData); };
    // A timeout runs once and a timer repeats, so the second update brings 'b' without 'a'.
    sources.CreateTimeout(Milliseconds(2), handler, 'a');
    const Ref<TimeTaskMS> timer = sources.CreateTimer(Milliseconds(2), handler, 'b');
    EXPECT_EQ(std::any_cast<char>(timer->UserData), 'b');
    UpdateAfter(2ms);
    // Compares the beginning only, so that further runs of the repeating timer in the same update
    // do not matter.
    EXPECT_EQ(order.substr(0, 2), "ab");
    order.clear();
    UpdateAfter(2ms);
    EXPECT_EQ(order.substr(0, 1), "b");
}

TEST_F(TaskCompletionSourcePoolTest, AfterDisposeNoTimeRunsOutAndNothingIsHeld) {
    // The callback holds a second reference to the probe. When the count is back to 1, neither the
    // pool nor the source keeps the callback any more.
    const auto probe = std::make_shared<int>(0);
    Task<int> task;
    {
        const auto source = sources.CreateTaskCompletionSource<int>(
            "request", nullptr, Milliseconds(1), [probe](const TaskCompletionSource<int>&) {});
        task = source.GetTask();
        sources.Dispose();
        // The limit of 1 ms has passed, but a disposed pool neither cancels nor logs.
        UpdateAfter(2ms);
        EXPECT_FALSE(task.IsCompleted());
    }
    EXPECT_EQ(probe.use_count(), 1);
    // The source left its scope without a result, so nobody can end the task. Waiting raises an
    // error instead of blocking.
    EXPECT_THROW(TaskExt::WaitForResult(task), InvalidOperationException);
    EXPECT_EQ(RecordedLog::Take(), Entries());
}

TEST(TimerTaskCompletionSourcePoolThreads, TimesOutByItselfUntilItIsGone) {
    RecordedLog::Take();
    CollectionPool lists;
    std::atomic<int> late = 0;
    {
        TimerTaskCompletionSourcePool sources("timer", lists, 1);
        // An error in a handler is logged and does not stop the timer, because the source below
        // still times out.
        sources.CreateTimeout(Milliseconds(1), [](TimeTaskMS&) { throw IOException("handler"); });
        const auto source = sources.CreateTaskCompletionSource<int>("request", nullptr, Milliseconds(5));
        EXPECT_THROW(TaskExt::WaitForResult(source.GetTask()), OperationCanceledException);
        // The handler runs on another thread than the test, which is why `late` is atomic.
        sources.CreateTimer(Milliseconds(1), [&](TimeTaskMS&) { ++late; });
        while (late == 0) std::this_thread::yield();
    }
    // The pool is destroyed by now, so the count read here must not grow during the sleep.
    const int calls = late;
    std::this_thread::sleep_for(5ms);
    EXPECT_EQ(late, calls);
    EXPECT_EQ(RecordedLog::Take(), (Entries{"ERROR Exception - handler",
                                            "WARNNING timer - request : Async Task Timeout, Canceled!!!\n"}));
}

// Threads create and complete sources while other sources of the same duration time out.
TEST(TimerTaskCompletionSourcePoolThreads, EverySourceEndsOnce) {
    CollectionPool lists;
    TimerTaskCompletionSourcePool sources("timer", lists, 1);
    std::vector<std::thread> threads;
    for (int i = 0; i < 3; ++i) {
        threads.emplace_back([&] {
            for (int turn = 0; turn < 30; ++turn) {
                const auto source = sources.CreateTaskCompletionSource<int>("", nullptr, Milliseconds(1));
                // The sleeps go from 0 to 29 * 50 = 1450 microseconds, on both sides of the 1 ms
                // limit, so either the result or the timeout can come first.
                std::this_thread::sleep_for(std::chrono::microseconds(turn * 50));
                const bool completed = source.TrySetResult(7);
                source.GetTask().State()->Wait({});
                // Exactly one side wins: a refused result means the pool cancelled the task, and
                // an accepted one means it did not.
                EXPECT_EQ(source.GetTask().IsCanceled(), !completed);
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    sources.Dispose();
}
