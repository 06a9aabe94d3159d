/*
 * Checks that RequestListener ends each request exactly once. Listen stores a callback and hands
 * out an id; after that an answer, the timeout check or Dispose ends the request, whichever comes
 * first, and calls the callback with an answer or an error. The tests pick a time limit that is
 * passed at once or never, so that they need not wait. The threaded test lets answers and timeout
 * checks race for the same requests.
 */
#include <atomic>
#include <gtest/gtest.h>
#include <thread>

#include "framework/core/threading/Task.h"
#include "framework/io/messages/RequestListener.h"
#include "tests/framework/core/threading/RecordedLog.h"

using namespace Varnis;
using Varnis::IO::Utils::RequestListener;

namespace {

using Requests = RequestListener<std::string>;

// Time limits in milliseconds: passed as soon as the request is made, and never passed in a test.
constexpr std::int32_t kAtOnce = -1;
constexpr std::int32_t kNever = 1'000'000;

// Appends "answer " or "!error " to a text.
Requests::Callback WriteTo(std::string& text) {
    // The text is captured by reference and has to outlive the requests that write to it.
    return [&text](const std::string& answer, const std::exception_ptr& error) {
        text += answer + (error ? std::string("!") + ExceptionExt::ErrorOf(error).what() : "") + " ";
    };
}

}  // namespace

TEST(RequestListener, BringsEachAnswerOnce) {
    Requests listener(kNever);
    std::string text;
    std::int32_t first = 0;
    std::int32_t second = 0;
    EXPECT_TRUE(listener.Listen(WriteTo(text), first));
    // A missing callback is refused and uses up no id: second stays 0, and the next request gets
    // 2.
    EXPECT_FALSE(listener.Listen(nullptr, second));
    EXPECT_EQ(second, 0);
    EXPECT_TRUE(listener.Listen(WriteTo(text), second));
    EXPECT_EQ(std::pair(first, second), std::pair(1, 2));

    EXPECT_TRUE(listener.OnHandleResponse(2, "two", nullptr));
    EXPECT_TRUE(listener.OnHandleResponse(1, "", std::make_exception_ptr(IOException("broken"))));
    // The first answer removed request 1, so another one finds nothing. For the same reason the
    // check and Dispose below add nothing to the text.
    EXPECT_FALSE(listener.OnHandleResponse(1, "again", nullptr));
    listener.CheckRequestTimeout();
    listener.Dispose();
    EXPECT_EQ(text, "two !broken ");

    // An exception from a callback is only logged.
    RecordedLog::Take();
    listener.Listen([](const std::string&, const std::exception_ptr&) { throw IOException("bad"); }, first);
    // The answer still counts as delivered, although the callback threw.
    EXPECT_TRUE(listener.OnHandleResponse(first, "", nullptr));
    EXPECT_EQ(RecordedLog::Take(), (std::vector<std::string>{"ERROR RequestListener - bad"}));
}

TEST(RequestListener, EndsRequestsThatNobodyAnswers) {
    std::string text;
    std::int32_t id = 0;
    // A request ends when its age is greater than the limit. With -1 an age of 0 milliseconds is
    // enough, so no waiting is needed. The listener comes after text, because request 4 is still
    // open when the test ends.
    Requests listener(kAtOnce);
    listener.Listen(WriteTo(text), id);
    listener.Listen(WriteTo(text), id);
    listener.CheckRequestTimeout();
    // The check has already ended request 2 with an error, so its answer comes too late.
    EXPECT_FALSE(listener.OnHandleResponse(2, "late", nullptr));
    listener.Listen(WriteTo(text), id);
    listener.Dispose();
    EXPECT_EQ(text,
              "!RequestTimeoutException : 1 !RequestTimeoutException : 2 !RequestInterruptedException : 3 ");
    // The listener takes requests again after Dispose and goes on counting: 3 was interrupted, and
    // this one is 4.
    EXPECT_TRUE(listener.Listen(WriteTo(text), id));
    EXPECT_EQ(id, 4);

    const Requests::RequestHandler request(listener, 5, nullptr);
    // An age equal to the limit is not over it yet: 3000 passes, 3001 does not.
    EXPECT_FALSE(request.CheckTimeout(3000, request.StartTimeMS + 3000));
    EXPECT_TRUE(request.CheckTimeout(3000, request.StartTimeMS + 3001));
}

TEST(RequestListener, OneCallbackThatThrowsDoesNotStopTheOthers) {
    // Both ways to end requests in bulk have the same signature and must behave alike.
    for (const auto end : {&Requests::CheckRequestTimeout, &Requests::Dispose}) {
        Requests listener(kAtOnce);
        std::string text;
        std::int32_t id = 0;
        for (const char* name : {"first", "second"}) {
            // Each round adds a callback that throws and then one that writes, so a loop that
            // stopped at an error would lose text.
            listener.Listen(
                [name](const std::string&, const std::exception_ptr&) { throw IOException(name); }, id);
            listener.Listen([&text, name](const std::string&, const std::exception_ptr&) { text += name; },
                            id);
        }
        try {
            (listener.*end)();
            ADD_FAILURE();
        } catch (const IOException& error) {
            // Of the two errors the first one reaches the caller, after the remaining callbacks
            // have run.
            EXPECT_EQ(error.Message(), "first");
        }
        EXPECT_EQ(text, "firstsecond");
    }
}

// The task refers to the error, and the error to the request. If the request kept the task, none of them
// would ever be freed.
TEST(RequestListener, TasksThatFailAreNotKeptForever) {
    std::weak_ptr<int> kept;
    {
        Requests listener(kAtOnce);
        const TaskCompletionSource<std::string> source;
        const auto owned = std::make_shared<int>(1);
        // The callback holds owned as well. Once the block has ended, the object is freed only if
        // the callback was released too.
        kept = owned;
        std::int32_t id = 0;
        listener.Listen([source, owned](const std::string&,
                                        const std::exception_ptr& error) { source.SetException(error); },
                        id);
        listener.CheckRequestTimeout();
        EXPECT_THROW(std::rethrow_exception(source.GetTask().Exception()), Requests::RequestTimeoutException);
    }
    EXPECT_TRUE(kept.expired());
}

TEST(RequestListenerThreads, EveryRequestEndsOnce) {
    Requests listener(0);
    constexpr int kRequests = 500;
    std::atomic<int> ended = 0;
    std::atomic<int> answered = 0;
    std::atomic<bool> isOver = false;
    {
        // Ends requests by timeout while the other threads answer them. It runs until isOver is
        // set, and the block cannot be left before that.
        std::jthread checks([&] {
            while (!isOver) listener.CheckRequestTimeout();
        });
        std::vector<std::jthread> threads;
        for (int i = 0; i < 3; ++i) {
            threads.emplace_back([&] {
                for (int n = 0; n < kRequests; ++n) {
                    std::int32_t id = 0;
                    listener.Listen([&](const std::string&, const std::exception_ptr&) { ++ended; }, id);
                    // Two milliseconds exceed the limit of 0, which gives the check a chance to
                    // win. This happens for 10 of the 500 requests of a thread.
                    if (n % 50 == 0) std::this_thread::sleep_for(std::chrono::milliseconds(2));
                    answered += listener.OnHandleResponse(id, "", nullptr);
                }
            });
        }
        // Joins the answering threads first, so the checks go on until the last request has been
        // made.
        threads.clear();
        isOver = true;
    }
    // 3 threads with 500 requests each make 1500. A callback that was lost or called twice would
    // change the sum.
    EXPECT_EQ(ended, 3 * kRequests);
    // How many answers beat the check depends on timing, so no exact number can be expected.
    EXPECT_GT(answered, 0);
}
