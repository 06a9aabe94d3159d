/*
 * Checks tasks both as results and as coroutines: who is resumed, in which order and on which
 * thread, who hears of a failure, and when a coroutine that can no longer go on is destroyed. A
 * wait begun on the main thread ends in a step of the frame loop, while other waits go on in the
 * thread that completes the task. The tests therefore complete a source, step the loop where
 * needed, and then look at the task, at `unseen` or at the number of live probes.
 */
#include <chrono>
#include <gtest/gtest.h>
#include <memory>
#include <optional>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "framework/core/await/Awaiter.h"
#include "framework/core/await/AwaiterManager.h"
#include "framework/core/base/ExceptionExt.h"
#include "framework/core/threading/Task.h"

using namespace std::chrono_literals;

namespace Varnis {

namespace {

// Counts its copies, which live as arguments of coroutines.
struct Probe {
    // `live` points to a counter of the test, which must outlive each coroutine that holds a
    // probe. A count of 0 means that all those coroutines are destroyed.
    explicit Probe(int& count) : live(&count) { ++*live; }
    // Copies count as well. No move constructor is declared, so moving a probe into a coroutine
    // also makes a counted copy.
    Probe(const Probe& other) : Probe(*other.live) {}
    Probe& operator=(const Probe&) = delete;
    ~Probe() { --*live; }
    int* live;
};

class TaskTest : public testing::Test {
protected:
    TaskTest() {
        SetTaskFailureHandler(
            [this](std::exception_ptr failure) { unseen.push_back(ExceptionExt::ErrorOf(failure).what()); });
    }
    // Runs before the members are destroyed, so no failure can be written to `unseen` after its
    // end.
    ~TaskTest() override { SetTaskFailureHandler(nullptr); }

    Engine::Application application;
    // Needs `application` to be declared first, as members are initialized in the order of their
    // declaration.
    Engine::FrameLoop& loop = application.Loop();
    Global::Common::CoroutineAwaiter::AwaiterManager& manager =
        Global::Common::CoroutineAwaiter::AwaiterManager::Instance();
    std::vector<std::string> unseen;
};

class TaskThreads : public TaskTest {};

Task<int> Sum(Task<int> a, Task<int> b) {
    co_return co_await a + co_await b;
}
Task<> Fail(std::string text) {
    throw FormatException(text);
    // Is not reached, but makes this function a coroutine. Without it the exception would go to
    // the caller instead of into the task.
    co_return;
}
// The unnamed probe is still copied into the coroutine and lives as long as that does.
Task<> WaitFor(Task<int> task, Probe) {
    co_await task;
}
Task<> WaitInWorker(Task<int> task, std::thread::id& resumedOn) {
    co_await task;
    resumedOn = std::this_thread::get_id();
}

TEST_F(TaskTest, GoesOnAtOnceWhereNothingIsToWaitFor) {
    EXPECT_EQ(Sum(Task<int>::FromResult(1), Task<int>::FromResult(2)).GetResult(), 3);
}

TEST_F(TaskTest, WakesItsWaitersInOrder) {
    const TaskCompletionSource<int> source;
    std::string order;
    // The coroutines reach `source` and `order` through this lambda object, so it must stay alive
    // until they have ended.
    const auto wait = [&](char name) -> Task<> {
        co_await source.GetTask();
        order += name;
    };
    const Task<> first = wait('a');
    // Callbacks and waiting coroutines share one order, so the 7 lands between 'a' and 'b'.
    source.GetTask().OnComplete([&](const Task<int>& task) { order += std::to_string(task.GetResult()); });
    const Task<> last = wait('b');
    source.SetResult(7);
    // The task has ended, so this callback runs at once and adds the '!' last.
    source.GetTask().OnComplete([&](const Task<int>&) { order += '!'; });
    EXPECT_EQ(order, "a7b!");
    EXPECT_FALSE(source.TrySetResult(8));
    EXPECT_THROW(source.SetCanceled(), InvalidOperationException);
}

TEST_F(TaskTest, ReportsAFailureOnceUnlessSomebodyTookIt) {
    (void)Fail("dropped at once");
    {
        const Task<> one = Fail("dropped by the last of two");
        // Both handles share one task. The failure is reported when the second of them goes, and
        // so once, not twice.
        const Task<> two = one;
    }
    {
        // Waiting for the end does not count as handling the failure.
        const Task<> task = Fail("waited for");
        task.OnComplete([](const Task<>&) {});
    }
    EXPECT_EQ(unseen,
              (std::vector<std::string>{"dropped at once", "dropped by the last of two", "waited for"}));
    // From here on each failure is taken by somebody, so the list has to stay empty.
    unseen.clear();

    EXPECT_THROW(Fail("").GetResult(), FormatException);
    EXPECT_NE(Fail("").Exception(), nullptr);
    // Waiting with co_await takes the failure of the inner task and makes it that of the outer
    // one, where GetResult takes it in turn.
    const Task<> outer = [](Task<> inner) -> Task<> { co_await inner; }(Fail("handed on"));
    EXPECT_THROW(outer.GetResult(), FormatException);
    const TaskCompletionSource<> canceled;
    canceled.SetCanceled();
    EXPECT_THROW(canceled.GetTask().GetResult(), OperationCanceledException);
    // A cancelled task is not reported as a failure, nor is a task that waited for it.
    EXPECT_TRUE([](Task<> inner) -> Task<> { co_await inner; }(canceled.GetTask()).IsCanceled());
    EXPECT_TRUE(unseen.empty());
}

TEST_F(TaskTest, GivesBackWhoWaitsForATaskThatNobodyCanComplete) {
    int live = 0;
    Task<> before;
    Task<int> orphan;
    {
        const TaskCompletionSource<int> source;
        orphan = source.GetTask();
        // The coroutine keeps its probe while it is suspended, hence the count of 1. When the
        // source goes, nobody can complete the task any more, and the coroutine is destroyed
        // without being resumed.
        before = WaitFor(orphan, Probe(live));
        EXPECT_EQ(live, 1);
    }
    EXPECT_EQ(live, 0);
    // Here the source is gone before the wait begins, so the coroutine is given back at once.
    const Task<> after = WaitFor(orphan, Probe(live));
    EXPECT_EQ(live, 0);
    EXPECT_FALSE(before.IsCompleted() || after.IsCompleted());
    // An unlimited wait could not end here, so it throws instead of blocking.
    EXPECT_THROW(orphan.State()->Wait({}), InvalidOperationException);
}

TEST_F(TaskTest, EndsChainsOfAnyLength) {
    const auto after = [](Task<> before, Probe) -> Task<> { co_await before; };
    for (const bool completed : {true, false}) {
        int live = 0;
        // The optional lets the source be destroyed before the checks, while `last` is still held.
        std::optional<TaskCompletionSource<>> source(std::in_place);
        Task<> last = source->GetTask();
        // Each coroutine waits for the one before it. Resuming or destroying 100,000 of them in
        // nested calls would use up the stack, so both ways of ending the chain must work without
        // such nesting.
        for (int i = 0; i < 100'000; ++i) last = after(last, Probe(live));
        if (completed) source->SetResult();
        source.reset();
        EXPECT_EQ(last.IsCompleted(), completed);
        EXPECT_EQ(live, 0);
    }
}

TEST_F(TaskTest, GivesBackACoroutineBeforeTheOneThatWaitsForIt) {
    // An argument that uses a variable of the caller in its destructor.
    struct Ending {
        explicit Ending(std::string& text) : text(&text) {}
        // Leaves the source of the move without a text, so that only the object that ends up in
        // the coroutine adds the '.'.
        Ending(Ending&& other) noexcept : text(std::exchange(other.text, nullptr)) {}
        ~Ending() {
            if (text != nullptr) *text += '.';
        }
        std::string* text;
    };
    const auto inner = [](Task<> task, Ending) -> Task<> { co_await task; };
    const auto outer = [](auto inner, Task<> task) -> Task<> {
        // Lives in the outer coroutine, while the inner one holds a pointer to it. The inner one
        // must be destroyed first, or its argument would write to a dead string. With 100
        // characters the text is too long to be kept inside the string object.
        std::string text(100, 'x');
        co_await inner(std::move(task), Ending(text));
    };
    // The temporary source dies with this statement, which gives back both coroutines.
    const Task<> task = outer(inner, TaskCompletionSource<>().GetTask());
    EXPECT_FALSE(task.IsCompleted());
}

TEST_F(TaskTest, HandsCancellingOnAsCancelling) {
    const TaskCompletionSource<int> source;
    const Task<int> sum = Sum(source.GetTask(), source.GetTask());
    source.SetCanceled();
    EXPECT_TRUE(sum.IsCanceled());
}

TEST_F(TaskTest, MovesResultsThatCannotBeCopied) {
    const TaskCompletionSource<std::unique_ptr<int>> source;
    const Task<int> value = [](Task<std::unique_ptr<int>> task) -> Task<int> {
        // Awaiting an rvalue moves the result out of the task. A unique_ptr could not be copied
        // out.
        const std::unique_ptr<int> result = co_await std::move(task);
        co_return *result;
    }(source.GetTask());
    source.SetResult(std::make_unique<int>(5));
    EXPECT_EQ(value.GetResult(), 5);
}

TEST_F(TaskThreads, EndsAWaitOfTheMainThreadOnTheMainThread) {
    for (int round = 0; round < 200; ++round) {
        const TaskCompletionSource<int> source;
        const Task<int> task = Sum(source.GetTask(), source.GetTask());
        std::thread worker([source] { source.SetResult(4); });
        // In even rounds the source has surely been completed before the check, in odd rounds the
        // worker may still be at it. Either way the sum must not go on before the loop steps.
        if (round % 2 == 0) worker.join();
        EXPECT_FALSE(task.IsCompleted());
        if (round % 2 == 1) worker.join();
        // Resumes the first wait. The second finds its task completed and goes on at once, so one
        // step is enough for 4 + 4 = 8.
        loop.Step(1ms);
        EXPECT_EQ(task.GetResult(), 8);
    }
}

TEST_F(TaskThreads, EndsOtherWaitsWhereTheTaskIsCompleted) {
    const TaskCompletionSource<int> source;
    std::thread::id resumedOn;
    Task<> task;
    // The wait begins on a thread that has ended before the task is completed, so it can be bound
    // neither to that thread nor to the frame loop.
    std::thread([&] { task = WaitInWorker(source.GetTask(), resumedOn); }).join();
    source.SetResult(1);
    EXPECT_EQ(resumedOn, std::this_thread::get_id());
    EXPECT_TRUE(task.IsCompleted());
}

TEST_F(TaskThreads, BlocksTheMainThreadOnlyForTheWorkOfOthers) {
    const TaskCompletionSource<int> source;
    const Task<int> needsMainThread = Sum(source.GetTask(), source.GetTask());
    // The sum can only be resumed by the main thread, which would be blocked here, so waiting
    // throws.
    EXPECT_THROW(needsMainThread.State()->Wait({}), InvalidOperationException);
    // This task needs nothing but SetResult, which another thread may call. Blocking is allowed,
    // and the limit ends it with false.
    EXPECT_FALSE(source.GetTask().State()->Wait(1ms));
    std::thread worker([source] {
        std::this_thread::sleep_for(5ms);
        source.SetResult(4);
    });
    EXPECT_TRUE(source.GetTask().State()->Wait({}));
    worker.join();
}

TEST_F(TaskThreads, TheMainThreadDoesNotBlockForATaskBehindOneThatNeedsIt) {
    const TaskCompletionSource<> source;
    Task<> outer;
    std::thread([&] {
        const auto wait = [](Task<> task) -> Task<> { co_await task; };
        // Once `source` is completed, this coroutine goes on in the worker and then needs a frame
        // of the main thread. `outer` depends on that only through the task it waits for.
        const auto waitForFrame = [](Task<> task) -> Task<> {
            co_await task;
            co_await Global::Common::CoroutineAwaiter::Awaiter::NextFrame();
        };
        outer = wait(waitForFrame(source.GetTask()));
    }).join();
    std::thread worker([source] {
        // Gives the main thread time to begin its wait, so that the need for a frame arises while
        // it is blocked.
        std::this_thread::sleep_for(5ms);
        source.SetResult();
    });
    EXPECT_THROW(outer.State()->Wait({}), InvalidOperationException);
    worker.join();
    for (int i = 0; i < 2; ++i) loop.Step(1ms);
    EXPECT_TRUE(outer.IsCompleted());
}

TEST_F(TaskThreads, GivesBackWaitsOfTheMainThreadOnTheMainThread) {
    int live = 0;
    // Held by pointer so that another thread can destroy it.
    auto source = std::make_unique<TaskCompletionSource<int>>();
    const Task<> task = WaitFor(source->GetTask(), Probe(live));
    std::thread([&] { source.reset(); }).join();
    // The coroutine began on the main thread, so the other thread must not destroy it. It stays
    // alive until the loop steps.
    EXPECT_EQ(live, 1);
    loop.Step(1ms);
    EXPECT_EQ(live, 0);
}

}  // namespace

}  // namespace Varnis
