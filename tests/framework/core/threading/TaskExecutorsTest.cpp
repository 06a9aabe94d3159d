/*
 * Checks executors that take work and return a task for it. UpdateTaskExecutor keeps work until
 * somebody calls Update, SyncTaskExecutor runs it inside the call, and DefaultTaskExecutor uses
 * the thread pool. A failure can show up in the returned task, in the log, in the handler for
 * unwatched failures, or as an exception from the call, and the tests pin down which. The
 * scheduler's pending tasks and OnceInvokeList are tested on their own at the end.
 */
#include <chrono>
#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "framework/core/await/AwaiterManager.h"
#include "framework/core/threading/OnceInvokeList.h"
#include "framework/core/threading/SyncTaskExecutor.h"
#include "framework/core/threading/UpdateTaskExecutor.h"
#include "tests/framework/core/threading/RecordedLog.h"

using namespace std::chrono_literals;
using namespace Varnis;
using namespace Varnis::Threading;

namespace {

using Entries = std::vector<std::string>;

class UpdateTaskExecutorTest : public testing::Test {
protected:
    UpdateTaskExecutorTest() {
        // Collects failures that no task passes on to a waiting caller. The handler is global and
        // refers to this fixture, so the destructor has to take it out again.
        SetTaskFailureHandler(
            [this](std::exception_ptr failure) { unseen.push_back(ExceptionExt::ErrorOf(failure).what()); });
        RecordedLog::Take();
    }
    ~UpdateTaskExecutorTest() override { SetTaskFailureHandler(nullptr); }

    Entries unseen;
    UpdateTaskExecutor executor;
};

class UpdateTaskExecutorThreads : public UpdateTaskExecutorTest {
protected:
    // Updates on the calling thread, so the work runs there too. The pause gives delays time to
    // run out. There is no time limit, so a task that never ends blocks the test.
    template <class T>
    void UpdateUntilEnd(const Task<T>& task) {
        while (!task.IsCompleted()) {
            std::this_thread::sleep_for(1ms);
            executor.Update();
        }
    }
};

// The co_return is never reached, but it makes this a coroutine. The exception therefore ends up
// in the returned task and is not thrown at the caller.
Task<int> Fail() {
    throw IOException("lost");
    co_return 0;
}

}  // namespace

TEST_F(UpdateTaskExecutorTest, EachUpdateRunsWhatWasPendingTasksFirst) {
    std::string order;
    const auto add = [&](char name) { order += name; };
    // In one update the work given to Execute comes before queued actions, so "ab" runs before
    // "cd" although 'c' and 'd' were queued first. What is added meanwhile waits for the next
    // update, where the same rule puts 'e' before 'f'.
    executor.QueueTask([&] {
        add('c');
        executor.QueueTask([&] { add('f'); });
        (void)executor.Execute(add, 'e');
    });
    executor.QueueTask([&] { add('d'); });
    const Task<> first = executor.Execute(add, 'a');
    const Task<int> second = executor.Execute([&] {
        add('b');
        return 7;
    });
    EXPECT_EQ(order, "");
    executor.Update();
    EXPECT_EQ(order, "abcd");
    EXPECT_TRUE(first.IsCompletedSuccessfully());
    EXPECT_EQ(second.GetResult(), 7);
    executor.Update();
    EXPECT_EQ(order, "abcdef");
    // Nothing is pending now, so a further update repeats no work.
    executor.Update();
    EXPECT_EQ(order, "abcdef");
}

TEST_F(UpdateTaskExecutorTest, FailingActionEndsTheUpdateAndFailingTaskOnlyItself) {
    int runs = 0;
    const Task<> failing = executor.Execute([] { throw IOException(); });
    // A queued action has no task to carry its error, so the error leaves Update and drops the
    // actions behind it. The count stays 0 even after the next update. The failing task before it
    // kept its error to itself.
    executor.QueueTask([] { throw FormatException(); });
    executor.QueueTask([&] { ++runs; });
    EXPECT_THROW(executor.Update(), FormatException);
    EXPECT_THROW(failing.GetResult(), IOException);
    executor.Update();
    EXPECT_EQ(runs, 0);
}

TEST_F(UpdateTaskExecutorTest, GivenTasksEndInAnUpdateWithoutTheirFailure) {
    const TaskCompletionSource<int> source;
    const Task<int> given = executor.Execute(source.GetTask());
    executor.Update();
    source.SetResult(7);
    // The source has its result, but the returned task follows in the next update only, so whoever
    // waits for it continues at a known time.
    EXPECT_FALSE(given.IsCompleted());
    executor.Update();
    EXPECT_EQ(given.GetResult(), 7);

    // A given task that fails still ends successfully here, with the default result 0, and its
    // error goes to the log.
    const Task<int> failed = executor.Execute(Fail());
    // This one has no result, and its failure arrives at the failure handler instead of the log.
    const Task<> unwatched = executor.Execute([]() -> Task<> { (void)co_await Fail(); }());
    executor.Update();
    EXPECT_EQ(failed.GetResult(), 0);
    EXPECT_EQ(RecordedLog::Take(), Entries{"ERROR Task - lost"});
    EXPECT_TRUE(unwatched.IsCompletedSuccessfully());
    EXPECT_EQ(unseen, Entries{"lost"});
}

TEST_F(UpdateTaskExecutorTest, WorkThatReturnsATaskEndsOneUpdateAfterThatTask) {
    const TaskCompletionSource<int> source;
    // The first update runs the work and receives its task. The result is passed on by the second
    // update, although the source was completed before the first.
    const Task<int> waiting = executor.Execute([](auto state) { return state.GetTask(); }, source);
    const Task<int> absorbed = executor.Execute(Fail);
    // This lambda has no co_return and is no coroutine, so the work itself throws. Its task then
    // fails in the first update, unlike Fail, whose failed task is turned into 0.
    const Task<int> failed = executor.Execute([]() -> Task<int> { throw FormatException(); });
    source.SetResult(7);
    executor.Update();
    EXPECT_FALSE(waiting.IsCompleted() || absorbed.IsCompleted());
    EXPECT_THROW(failed.GetResult(), FormatException);
    executor.Update();
    EXPECT_EQ(waiting.GetResult(), 7);
    EXPECT_EQ(absorbed.GetResult(), 0);
}

TEST_F(UpdateTaskExecutorTest, NobodyWaitsForADisposedExecutor) {
    const TaskCompletionSource<int> source;
    int runs = 0;
    executor.QueueTask([&] { ++runs; });
    const Task<int> ready = executor.Execute([] { return Task<int>::FromResult(7); });
    const Task<int> late = executor.Execute(source.GetTask());
    // Dispose runs what is still pending, so `runs` becomes 1 and `ready` has its result without
    // an Update.
    executor.Dispose();
    EXPECT_EQ(runs, 1);
    EXPECT_EQ(ready.GetResult(), 7);
    source.SetResult(8);
    // No update will follow any more, so the task now ends together with its source.
    EXPECT_EQ(late.GetResult(), 8);

    // After Dispose the two ways differ: Execute returns a task that has failed, while QueueTask,
    // which has no task to return, throws. Neither runs the work.
    const Task<> refused = executor.Execute([&] { ++runs; });
    EXPECT_THROW(refused.GetResult(), ObjectDisposedException);
    try {
        executor.QueueTask([&] { ++runs; });
        FAIL();
    } catch (const ObjectDisposedException& error) {
        EXPECT_NE(error.Message().find("UpdateTaskExecutor"), std::string::npos);
    }
    EXPECT_EQ(runs, 1);
}

TEST_F(UpdateTaskExecutorTest, WorkOfAnExecutorThatIsSimplyGoneIsGivenBack) {
    const auto probe = std::make_shared<int>(0);
    auto gone = std::make_unique<UpdateTaskExecutor>();
    const Task<> task = gone->Execute([probe] {});
    // Destroyed without Dispose, the executor does not run the work but releases it, so the
    // probe's count is back to 1. The task can no longer end, and waiting for it raises an error
    // instead of blocking.
    gone = nullptr;
    EXPECT_EQ(probe.use_count(), 1);
    EXPECT_THROW(TaskExt::WaitForResult(task), InvalidOperationException);
}

TEST_F(UpdateTaskExecutorTest, MainThreadCannotBlockForItsOwnUpdates) {
    Engine::Application application;
    Global::Common::CoroutineAwaiter::AwaiterManager::Instance();
    UpdateTaskExecutor onMainThread;
    const Task<int> task = onMainThread.Execute([] { return 7; });
    // With the application and the awaiter manager set up on this thread, waiting for work that
    // needs this thread's own Update would never end, so it is refused. After the update the same
    // wait returns 7.
    EXPECT_THROW(TaskExt::WaitForResult(task), InvalidOperationException);
    onMainThread.Update();
    EXPECT_EQ(TaskExt::WaitForResult(task), 7);
}

TEST_F(UpdateTaskExecutorThreads, WorkFromAnyThreadRunsOnTheOneThatUpdates) {
    std::vector<std::thread> threads;
    std::atomic<int> strangers = 0;
    std::atomic<int> ended = 0;
    for (int i = 0; i < 4; ++i) {
        // `here` is set where the closure is made, which is the test's thread. The work compares
        // it with the thread it runs on.
        threads.emplace_back([&, here = std::this_thread::get_id()] {
            for (int turn = 0; turn < 50; ++turn) {
                const Task<bool> task = executor.Execute([=] { return std::this_thread::get_id() == here; });
                if (!TaskExt::WaitForResult(task)) ++strangers;
            }
            // The test's thread keeps updating until this reaches 4. Joining earlier would block,
            // because the workers wait for its updates.
            ++ended;
        });
    }
    while (ended < 4) executor.Update();
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(strangers, 0);
}

TEST_F(UpdateTaskExecutorThreads, DelayedWorkRunsInAnUpdateAfterTheDelay) {
    const auto start = std::chrono::steady_clock::now();
    const Task<> time = executor.Delay(TimeSpan::FromMilliseconds(20));
    const Task<std::thread::id> work =
        executor.Delay([](int) { return std::this_thread::get_id(); }, 0, TimeSpan::FromMilliseconds(20));
    UpdateUntilEnd(time);
    UpdateUntilEnd(work);
    // `start` was taken before both delays began, so it cannot make the time look too short.
    EXPECT_GE(std::chrono::steady_clock::now() - start, 20ms);
    EXPECT_EQ(work.GetResult(), std::this_thread::get_id());
}

// Dispose and the work run at the same time. Whichever comes first, the task has to end.
TEST_F(UpdateTaskExecutorThreads, NoTaskIsLostWhenWorkAndDisposeMeet) {
    for (int round = 0; round < 200; ++round) {
        // Each round needs a new executor, because a disposed one accepts no more work.
        UpdateTaskExecutor brief;
        std::thread giver([&] {
            const Task<int> work = brief.Execute([] { return 7; });
            const Task<int> given = brief.Execute(Task<int>::FromResult(7));
            // The work may have run or been refused, so only its end is checked. The limit turns a
            // lost task into a failed test instead of an endless wait.
            EXPECT_TRUE(work.State()->Wait(10s));
            // A given task has its result already, so it yields 7 even if Dispose came first.
            EXPECT_EQ(TaskExt::WaitForResult(given), 7);
            (void)work.Exception();
        });
        brief.Dispose();
        giver.join();
    }
}

TEST(UpdateTaskSchedulerTest, PendingTasksCanBeTakenBackOrRunElsewhere) {
    SingleThreadCollectionPool pool;
    const auto scheduler = MakeRef<UpdateTaskScheduler>(pool);
    const TaskFactory factory(scheduler);
    std::string order;
    const auto add = [&](char name) { order += name; };
    const Task<> tasks[] = {factory.Start(add, 'a'), factory.Start(add, 'b'), factory.Start(add, 'c')};

    const auto pending = scheduler->GetScheduledTasks();
    ASSERT_EQ(pending.size(), 3u);
    // Runs 'c' here and takes it out of the queue, so the second attempt finds nothing to run.
    EXPECT_TRUE(scheduler->TryExecuteTaskInline(pending[2], true));
    EXPECT_FALSE(scheduler->TryExecuteTaskInline(pending[2], true));
    EXPECT_TRUE(scheduler->TryExecuteTaskInline(pending[1], false));
    EXPECT_TRUE(tasks[1].IsCompleted());
    scheduler->Update();
    // 'c' and 'b' ran inline in that order and the update ran 'a' alone, so no task ran twice.
    EXPECT_EQ(order, "cba");
    EXPECT_FALSE(scheduler->TryDequeue(pending[0]));
}

TEST(SyncTaskExecutorTest, RunsWorkAtOnceAndRaisesItsErrors) {
    const SyncTaskExecutor executor;
    int runs = 0;
    EXPECT_TRUE(executor.Execute([&](int count) { runs += count; }, 3).IsCompletedSuccessfully());
    EXPECT_EQ(runs, 3);
    EXPECT_EQ(executor.Execute([](int a) { return a + 1; }, 3).GetResult(), 4);
    // The error comes out of Execute itself and is not stored in a task, unlike with the other
    // executors.
    EXPECT_THROW((void)executor.Execute([] { throw IOException(); }), IOException);
    const Task<int> open = Task<int>::Open();
    // A given task comes back as it is, even unfinished, and so does a task that the work returns.
    EXPECT_EQ(executor.Execute(open), open);
    EXPECT_EQ(executor.Execute([&] { return open; }), open);
}

TEST(TaskExecutorsThreads, DefaultExecutorUsesTheThreadPool) {
    const DefaultTaskExecutor executor;
    const auto thread = [](int) { return std::this_thread::get_id(); };
    const auto here = std::this_thread::get_id();
    EXPECT_NE(TaskExt::WaitForResult(executor.Execute(thread, 0)), here);
    EXPECT_NE(TaskExt::WaitForResult(executor.Delay(thread, 0, TimeSpan::FromMilliseconds(1))), here);
    // Even with a delay of zero, the delayed work of the synchronous executor runs on another
    // thread and not inside the call.
    EXPECT_NE(TaskExt::WaitForResult(SyncTaskExecutor().Delay(thread, 0, TimeSpan())), here);
    // The failure of a task returned by the work reaches whoever waits, where UpdateTaskExecutor
    // would log it and give 0.
    EXPECT_THROW(TaskExt::WaitForResult(executor.Execute(Fail)), IOException);
}

TEST(OnceInvokeListTest, OffersItemsUntilTheyAreDone) {
    struct Item : IOnceInvoke {
        explicit Item(int left) : left(left) {}
        // Items can be offered again when they are already at 0 and then go below it, so the test
        // is not for equality.
        bool IsDone() const override { return left <= 0; }
        int left;
    };
    SingleThreadCollectionPool pool;
    OnceInvokeList<Item> list(pool);
    const auto invoke = [&](bool fail) {
        int calls = 0;
        list.Invoke([&](const Ref<Item>& item) {
            --item->left;
            // Adds an item during the run, which has to wait for the next run. It starts out done,
            // so a run that ends normally removes it without ever offering it.
            if (++calls == 1) list.Add(MakeRef<Item>(0));
            if (fail) throw IOException();
        });
        return calls;
    };
    for (const int left : {1, 2, 4}) list.Add(MakeRef<Item>(left));
    // The numbers 1, 2, 4 become 0, 1, 3. The first item and the added one are done, which leaves
    // 2.
    EXPECT_EQ(invoke(false), 3);
    EXPECT_EQ(list.Count(), 2);
    EXPECT_THROW(invoke(true), IOException);
    // A run that fails removes nothing: the two items stay, together with the one added before the
    // exception.
    EXPECT_EQ(list.Count(), 3);
    // All 3 are offered, including those already done, and after this run a single unfinished item
    // remains.
    EXPECT_EQ(invoke(false), 3);
    EXPECT_EQ(list.Count(), 1);
    list.Clear();
    EXPECT_EQ(invoke(false), 0);
}
