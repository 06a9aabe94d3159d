/*
 * Checks a millisecond queue for due times, order, pausing, failures and use from two threads. The
 * fixture logs a call as a small letter and the end of a task as its capital; setting failing_ to
 * such a letter makes that call or that exit listener throw. An update first makes the due calls,
 * task by task in the order of adding, and then reports the ends. When something throws without an
 * error listener, the queue keeps the work still open, and the next update takes it up.
 */
#include <atomic>
#include <gtest/gtest.h>
#include <string>
#include <thread>
#include <vector>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/pool/CollectionPool.h"
#include "framework/core/time/TimeTaskQueue.h"

using namespace Varnis;

namespace {

class TimeTaskQueueTest : public testing::Test {
protected:
    // Adds a task that logs each call as its letter, and its end as the same letter in upper case.
    Ref<TimeTaskMS> Add(char name, std::int32_t intervalMS, std::int32_t delayMS = 0,
                        std::int32_t repeat = 0) {
        const auto task = queue_.AddTimeTask(intervalMS, delayMS, repeat, [this, name](TimeTaskMS&) {
            // The letter is logged before the throw, so a failing call shows in the log as well.
            log_ += name;
            if (name == failing_) throw IOException(std::string(1, name));
        });
        task->OnExit.Add([this, name](TimeTaskMS&) {
            log_ += static_cast<char>(std::toupper(name));
            if (std::toupper(name) == failing_) throw IOException(std::string(1, name));
        });
        return task;
    }

    std::string Update(std::int32_t intervalMS) {
        // When Update throws, nothing is returned, but log_ keeps the calls made so far. The tests
        // of failures read it directly.
        log_.clear();
        queue_.Update(intervalMS);
        return log_;
    }

    SingleThreadCollectionPool pool_;
    TimeTaskQueue queue_{pool_};
    std::string log_;
    char failing_ = 0;
};
using TimeTaskQueueThreads = TimeTaskQueueTest;

}  // namespace

TEST_F(TimeTaskQueueTest, CallsFallDueByDelayIntervalAndRepetition) {
    struct Case {
        std::int32_t interval, delay, repeat;
        std::vector<std::int32_t> updates;
        std::vector<std::string> calls;
    };
    // 250 ms at an interval of 100 make two calls and keep 50, so 50 more make the third. After a
    // delay, the delayed call comes on top of the repetitions: a delay of 300 with 2 repeats calls
    // at 300, 400 and 500. Without interval and delay the task ends in its first update and is
    // never called.
    const Case cases[] = {
        {100, 0, 0, {250, 50, 99, 1}, {"aa", "a", "", "a"}},
        {0, 30, 0, {29, 1, 100}, {"", "aA", ""}},
        {100, 300, 2, {1000, 1000}, {"aaaA", ""}},
        {100, 0, 2, {150, 150, 100}, {"a", "aA", ""}},
        {0, 0, 5, {1000, 1000}, {"A", ""}},
        {-1, -1, 0, {0}, {"A"}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << c.interval << "/" << c.delay << "/" << c.repeat);
        Add('a', c.interval, c.delay, c.repeat);
        for (std::size_t i = 0; i < c.updates.size(); ++i) EXPECT_EQ(c.calls[i], Update(c.updates[i]));
        queue_.Dispose();
    }
}

TEST_F(TimeTaskQueueTest, AllCallsComeBeforeAllExits) {
    Add('a', 0, 10);
    Add('b', 10, 0, 2);
    Add('c', 10);
    // Each task makes all its due calls before the next one has its turn, thus bb and cc. The ends
    // of a and b wait until c is done.
    EXPECT_EQ("abbccAB", Update(20));
    EXPECT_EQ("c", Update(10));
}

TEST_F(TimeTaskQueueTest, PauseKeepsThePassedTimeAndResetDropsIt) {
    const auto task = Add('a', 100, 50, 2);
    // The call at the delay of 50 leaves 60 of the next 100 ms passed. The pause ignores the 1000
    // ms, so 40 more are enough for the second call.
    EXPECT_EQ("a", Update(110));
    task->Pause();
    EXPECT_EQ("", Update(1000));
    task->Resume();
    EXPECT_EQ("a", Update(40));
    EXPECT_EQ(2, task->TickCount());
    // A reset starts over with the delay: 250 ms cover the calls at 50, 150 and 250. Once the task
    // has ended, a reset does not bring it back.
    task->Reset();
    EXPECT_EQ(0, task->TickCount());
    EXPECT_EQ("aaaA", Update(250));
    task->Reset();
    EXPECT_TRUE(task->IsExit());
    EXPECT_EQ("", Update(1000));
}

TEST_F(TimeTaskQueueTest, TaskDisposedByItsHandlerOnlyCountsTheRest) {
    int calls = 0;
    const auto task = queue_.AddTimePeriodicMS(10, [&](TimeTaskMS& self) {
        EXPECT_EQ(calls++, self.TickCount());
        self.Dispose();
    });
    bool exited = false;
    task->UserData = 7;
    task->OnExit.Add([&](TimeTaskMS& self) { exited = std::any_cast<int>(self.UserData) == 7; });
    // Three calls are due. The first disposes the task, and the other two raise TickCount without
    // reaching the handler. The exit listener has to wait for the next update; it still finds
    // UserData, which is cleared afterwards.
    queue_.Update(30);
    EXPECT_EQ(1, calls);
    EXPECT_EQ(3, task->TickCount());
    EXPECT_FALSE(exited);
    queue_.Update(0);
    EXPECT_TRUE(exited);
    EXPECT_FALSE(task->UserData.has_value());
}

TEST_F(TimeTaskQueueTest, HandlersMayAddTasks) {
    queue_.AddTimeDelayMS(10, [&](TimeTaskMS&) { Add('b', 0, 5); });
    // The new task does not share in the 100 ms of the update that adds it. Its delay of 5 starts
    // with the next update.
    EXPECT_EQ("", Update(100));
    EXPECT_EQ("bB", Update(5));
}

TEST_F(TimeTaskQueueTest, ListenerOfErrorsKeepsTheUpdateGoing) {
    std::string errors;
    queue_.OnError.Add(
        [&](const std::exception_ptr& error) { errors += ExceptionExt::ErrorOf(error).what(); });
    const auto task = Add('a', 10);
    Add('b', 0, 10);
    failing_ = 'a';
    // Both calls of a fail, yet both are counted and b still gets its call and its end.
    EXPECT_EQ("aabB", Update(20));
    EXPECT_EQ("aa", errors);
    EXPECT_EQ(2, task->TickCount());
}

// After a failure, the next update makes up for the calls that were skipped, in their old order: one-shot
// timers, periodic ones and listeners of the end.
TEST_F(TimeTaskQueueTest, FailureWithoutAListenerLosesNoCall) {
    Add('a', 0, 10);
    Add('b', 10);
    Add('c', 0, 10);
    Add('d', 10);
    Add('e', 0, 10);
    failing_ = 'b';
    // Of the two calls due to b, the first one throws. Its second call and those of c, d and e
    // stay open.
    EXPECT_THROW(Update(20), IOException);
    EXPECT_EQ("ab", log_);
    failing_ = 'c';
    EXPECT_THROW(Update(0), IOException);
    EXPECT_EQ("bc", log_);
    // The capital makes the exit listener of c fail. By then the calls of d and e have been made
    // and a has ended, so the end of e is all that remains.
    failing_ = 'C';
    EXPECT_THROW(Update(0), IOException);
    EXPECT_EQ("ddeAC", log_);
    failing_ = 0;
    EXPECT_EQ("E", Update(0));
    EXPECT_EQ("bd", Update(10));
}

TEST_F(TimeTaskQueueTest, QueueDisposedByAFailingHandlerStaysEmpty) {
    queue_.AddTimeDelayMS(10, [&](TimeTaskMS&) {
        queue_.Dispose();
        throw IOException();
    });
    Add('a', 0, 10);
    EXPECT_THROW(Update(10), IOException);
    // The call of a was due in the failed update, but disposing the queue drops open calls instead
    // of keeping them for later.
    EXPECT_EQ("", Update(10));
}

TEST_F(TimeTaskQueueTest, CleanInvokeMakesPendingCallsAndForgetsTheTasks) {
    Add('a', 0, 10);
    Add('b', 0, 10);
    Add('c', 100);
    failing_ = 'a';
    EXPECT_THROW(Update(10), IOException);
    log_.clear();
    // The call of b was left open by the failure of a and is made now. No ends are reported, and c
    // is forgotten before it falls due.
    queue_.CleanInvoke();
    EXPECT_EQ("b", log_);
    EXPECT_EQ("", Update(1000));
}

// The alias of the fixture gives this test a suite name of its own, by which it can be selected or
// left out.
TEST_F(TimeTaskQueueThreads, TasksAreAddedAndDisposedWhileTheQueueIsPolled) {
    std::atomic<bool> done = false;
    std::atomic<int> calls = 0, exits = 0;
    std::thread other([&] {
        for (int i = 0; i < 500; ++i) {
            // The handler shares ownership of this count, so the memory it writes to lives as long
            // as the handler does, even after this pass of the loop is over.
            const auto count = std::make_shared<int>(0);
            const auto task = queue_.AddTimePeriodicMS(1, [&calls, count](TimeTaskMS&) {
                ++*count;
                ++calls;
            });
            queue_.AddTimeDelayMS(1, [&](TimeTaskMS&) { ++exits; });
            while (calls == 0) std::this_thread::yield();
            task->Dispose();
        }
        done = true;
    });
    while (!done) queue_.Update(1);
    other.join();
    // The last tasks may have been added after the final poll of the loop. One more millisecond
    // makes their one-shot calls due, so all 500 must have come.
    queue_.Update(1);
    EXPECT_EQ(500, exits);
    const int before = calls;
    // All periodic tasks are disposed by now, so another update may not raise the count.
    queue_.Update(1);
    EXPECT_EQ(before, calls);
}
