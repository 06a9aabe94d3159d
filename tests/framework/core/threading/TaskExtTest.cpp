/*
 * Checks the helpers that log, read, copy, forward and wait for the outcome of a task. The fixture
 * collects in `unseen` the failures that reach the task failure handler, while RecordedLog::Take
 * hands out the log lines and empties the log. Comparing both shows whether a helper merely logged
 * a failure or also took it over from the handler.
 */
#include <chrono>
#include <gtest/gtest.h>
#include <string>
#include <thread>
#include <vector>

#include "framework/core/threading/TaskExt.h"
#include "tests/framework/core/threading/RecordedLog.h"

using namespace Varnis;

namespace {

using Entries = std::vector<std::string>;

class TaskExtTest : public testing::Test {
protected:
    TaskExtTest() {
        // The handler is global and captures this fixture, so the destructor has to unset it
        // before `unseen` goes away.
        SetTaskFailureHandler(
            [this](std::exception_ptr failure) { unseen.push_back(ExceptionExt::ErrorOf(failure).what()); });
        // Drops lines that earlier tests left, because the tests compare the whole log.
        RecordedLog::Take();
    }
    ~TaskExtTest() override { SetTaskFailureHandler(nullptr); }

    static Task<int> Failed(const std::string& text) {
        return Task<int>::FromException(std::make_exception_ptr(IOException(text)));
    }
    static Task<int> Canceled() {
        const TaskCompletionSource<int> source;
        // The task has ended before the source goes out of scope, so it stays cancelled.
        source.SetCanceled();
        return source.GetTask();
    }

    Entries unseen;
};
using TaskExtThreads = TaskExtTest;

}  // namespace

TEST_F(TaskExtTest, NoWaitLogsAPresentFailureAndLeavesItToTheHandler) {
    const TaskCompletionSource<int> later;
    TaskExt::NoWait(later.GetTask());
    TaskExt::NoWait(Canceled());
    EXPECT_THROW(TaskExt::NoWait(Task<int>()), NullReferenceException);
    EXPECT_EQ(RecordedLog::Take(), Entries());

    // The failed task dies with this statement. NoWait logs the failure but does not count as
    // handling it, so the handler gets it as well.
    TaskExt::NoWait(Failed("early"));
    EXPECT_EQ(RecordedLog::Take(), Entries{"ERROR Task - early"});
    EXPECT_EQ(unseen, Entries{"early"});
}

TEST_F(TaskExtTest, ResultsAreDefaultsUnlessTheTaskSucceeded) {
    const TaskCompletionSource<int> running;
    const struct {
        Task<int> task;
        int result;
        Text text;
        Entries logged;
    } cases[] = {
        {Task<int>::FromResult(7), 7, "7", {}},
        {running.GetTask(), 0, nullptr, {}},
        {Canceled(), 0, nullptr, {}},
        {Failed("lost"), 0, nullptr, {"ERROR Task - lost"}},
    };
    for (const auto& [task, result, text, logged] : cases) {
        EXPECT_EQ(TaskExt::GetResultAs(task), result);
        EXPECT_EQ(RecordedLog::Take(), logged);
        // The log was emptied one line above, so a failed task has to be logged again by this
        // second helper.
        EXPECT_EQ(TaskExt::GetResultToString(task), text);
        EXPECT_EQ(RecordedLog::Take(), logged);
    }
    EXPECT_EQ(unseen, Entries());
}

TEST_F(TaskExtTest, BoxedResultsAreConvertedAndOthersMustFit) {
    EXPECT_EQ(TaskExt::GetResultAs<int>(Task<Value>::FromResult(Value("12"))), 12);
    EXPECT_EQ(TaskExt::GetResultAs<Text>(Task<std::string>::FromResult("a")), "a");
    // Only a boxed Value is converted, as "12" to 12 above. A plain int is not turned into text.
    EXPECT_THROW(TaskExt::GetResultAs<Text>(Task<int>::FromResult(12)), InvalidCastException);
}

TEST_F(TaskExtTest, SourcesEndAsTheTaskDid) {
    const auto copy = [](const Task<int>& task) {
        const TaskCompletionSource<int> source;
        EXPECT_TRUE(TaskExt::TrySetCompletionFrom(source, task));
        // The first call has ended the source, so a second one changes nothing and returns false.
        EXPECT_FALSE(TaskExt::TrySetCompletionFrom(source, task));
        return source.GetTask();
    };
    EXPECT_EQ(copy(Task<int>::FromResult(7)).GetResult(), 7);
    EXPECT_TRUE(copy(Canceled()).IsCanceled());
    EXPECT_THROW(copy(Failed("")).GetResult(), IOException);
    EXPECT_THROW(copy(Task<int>::Open()).GetResult(), InvalidOperationException);
}

TEST_F(TaskExtTest, CallbacksHearOfEachEndOnce) {
    Entries calls;
    for (const Task<int>& task : {Task<int>::FromResult(7), Canceled(), Failed("lost")}) {
        // The tasks have ended already, so the callback runs within this call. Without a result it
        // gets the default 0, which gives "0lost" for the failure "lost".
        TaskExt::ContinueWithCallback(task, [&](int result, const std::exception_ptr& failure) {
            calls.push_back(std::to_string(result) + (failure ? ExceptionExt::ErrorOf(failure).what() : ""));
        });
    }
    EXPECT_EQ(calls, (Entries{"7", "0The operation was canceled.", "0lost"}));
    // The tasks of the loop are gone by now, so passing a failure to the callback counts as
    // handling it.
    EXPECT_EQ(unseen, Entries());
}

TEST_F(TaskExtThreads, WaitsForTheWorkOfAnotherThread) {
    const TaskCompletionSource<int> source;
    EXPECT_THROW(TaskExt::WaitForResult(source.GetTask(), 1), TimeoutException);
    std::thread worker([source] {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        source.SetResult(7);
    });
    EXPECT_EQ(TaskExt::WaitForResult(source.GetTask()), 7);
    // A limit of 0 is enough for a task that has ended.
    EXPECT_EQ(TaskExt::WaitForResult(source.GetTask(), 0), 7);
    worker.join();
    EXPECT_THROW(TaskExt::WaitForResult(Failed("")), IOException);
}
