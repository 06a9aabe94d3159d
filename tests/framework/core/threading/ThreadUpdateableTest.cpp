/*
 * Checks the cycle thread of ThreadUpdateable: the times it passes on, the way of errors through
 * OnError, and its end by Stop or by a failing error listener. Listeners run on that thread and
 * write to plain variables of the test. The tests read these only after Stop has returned or after
 * the listeners were destroyed, when the thread no longer touches them.
 */
#include <algorithm>
#include <atomic>
#include <chrono>
#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/threading/TaskExt.h"
#include "framework/core/threading/ThreadUpdateable.h"
#include "tests/framework/core/threading/RecordedLog.h"

using namespace std::chrono_literals;
using namespace Varnis;

TEST(ThreadUpdateableThreads, PassesTheTimeSinceTheLastCycle) {
    ThreadUpdateable<std::string> loop("state");
    EXPECT_EQ(loop.FixedUpdateIntervalMS(), 30);
    loop.SetFixedUpdateIntervalMS(5);
    std::string order;
    std::vector<std::int32_t> intervals;
    const TaskCompletionSource<> enough;
    loop.OnStart.Add([&](const std::string& state) { order += "start " + state; });
    loop.OnUpdate.Add([&](const std::string&, std::int32_t intervalMS) {
        intervals.push_back(intervalMS);
        // Takes longer than a cycle, so the next one follows at once.
        if (intervals.size() == 3) std::this_thread::sleep_for(20ms);
        // Compares for equality because further cycles may follow before Stop, and a second
        // SetResult would throw.
        if (intervals.size() == 4) enough.SetResult();
    });
    loop.OnStop.Add([&](const std::string&) { order += ", stop"; });

    EXPECT_FALSE(loop.Stop());
    EXPECT_TRUE(loop.Start());
    EXPECT_FALSE(loop.Start());
    EXPECT_TRUE(loop.IsRunning());
    TaskExt::WaitForResult(enough.GetTask());
    EXPECT_TRUE(loop.Stop());
    EXPECT_FALSE(loop.Stop());
    EXPECT_EQ(order, "start state, stop");
    // The first cycle has no predecessor, so its interval is 0.
    EXPECT_EQ(intervals[0], 0);
    // The fourth interval includes the sleep of 20 ms in the third cycle. The bound of 19 leaves
    // room for rounding to whole milliseconds.
    EXPECT_GE(intervals[3], 19);

    // The listeners were removed when the thread ended, so nothing is counted.
    const std::size_t cycles = intervals.size();
    EXPECT_TRUE(loop.Start());
    // Longer than one cycle of 5 ms, so a listener that was left would have been called.
    std::this_thread::sleep_for(6ms);
    EXPECT_TRUE(loop.Stop());
    EXPECT_EQ(intervals.size(), cycles);
}

TEST(ThreadUpdateableThreads, ErrorsGoToOnErrorWhoseOwnErrorEndsTheThread) {
    RecordedLog::Take();
    ThreadUpdateable<int> loop(0);
    loop.SetFixedUpdateIntervalMS(0);
    std::vector<std::string> errors;
    const TaskCompletionSource<> ended;
    // Destroyed together with the listeners, as the last step of the thread.
    auto end = std::shared_ptr<void>(nullptr, [ended](void*) { ended.SetResult(); });
    // The failing start does not end the thread: OnError gets "start", then "update 1" and "update
    // 2". At the third entry the listener itself throws, which is logged and ends the thread
    // without a call of OnStop.
    loop.OnStart.Add([](int) { throw IOException("start"); });
    loop.OnUpdate.Add(
        [cycle = 0](int, std::int32_t) mutable { throw IOException("update " + std::to_string(++cycle)); });
    loop.OnStop.Add([&](int) { errors.push_back("stopped"); });
    loop.OnError.Add([&errors, end = std::move(end)](int, const std::exception_ptr& error) {
        errors.push_back(ExceptionExt::ErrorOf(error).what());
        if (errors.size() == 3) throw IOException("listener");
    });
    loop.Start();
    TaskExt::WaitForResult(ended.GetTask());
    EXPECT_EQ(errors, (std::vector<std::string>{"start", "update 1", "update 2"}));
    EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>{"ERROR Exception - listener"});
    // The thread has ended by itself, but the object counts as running until Stop is called. Only
    // then can it be started again.
    EXPECT_TRUE(loop.IsRunning());
    EXPECT_FALSE(loop.Start());
    EXPECT_TRUE(loop.Stop());
    EXPECT_TRUE(loop.Start());
}

TEST(ThreadUpdateableThreads, ListenersMayStopTheThreadAndHoldTheLastReference) {
    const auto probe = std::make_shared<int>(0);
    {
        const auto loop = MakeRef<ThreadUpdateable<int>>(0);
        // The listener holds the object that holds the listener. This circle is broken when the
        // ending thread removes its listeners, so the object may be destroyed on its own thread.
        // Stop is called on that thread too and must not wait for it to end.
        loop->OnUpdate.Add([loop, probe](int, std::int32_t) { loop->Stop(); });
        loop->Start();
    }
    while (probe.use_count() > 1) std::this_thread::yield();
}
