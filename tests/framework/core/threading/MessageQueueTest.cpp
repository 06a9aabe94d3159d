/*
 * Checks a queue that threads fill and that hands its pending items to a handler when
 * ProcessMessages is called. Drain plays the consumer and records the items in the order they ran.
 * The tests cover positions, items added while a drain runs, a producer on another thread, and how
 * an error ends or does not end a drain.
 */
#include <gtest/gtest.h>
#include <string>
#include <thread>
#include <vector>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/threading/MessageQueue.h"

using namespace Varnis;

namespace {

std::string Drain(MessageQueue<char>& queue) {
    std::string order;
    queue.ProcessMessages([&](char item) { order += item; });
    return order;
}

}  // namespace

TEST(MessageQueue, RunsWhatIsPendingInOrder) {
    MessageQueue<char> queue;
    EXPECT_EQ("", Drain(queue));
    queue.Enqueue('a');
    queue.Enqueue(std::string("bc"));
    queue.Insert(0, 'x');
    // An index equal to the count appends: "xabc" has four items, so 4 puts 'y' last. With five
    // items, 6 lies beyond the end.
    queue.Insert(4, 'y');
    EXPECT_THROW(queue.Insert(6, '!'), IndexOutOfRangeException);
    EXPECT_THROW(queue.Insert(-1, '!'), IndexOutOfRangeException);
    EXPECT_EQ(5, queue.Count());
    EXPECT_EQ("xabcy", Drain(queue));

    queue.Enqueue('d');
    queue.Clear();
    EXPECT_EQ("", Drain(queue));
}

TEST(MessageQueue, ItemsAddedDuringADrainWaitForTheNext) {
    MessageQueue<char> queue;
    queue.Enqueue(std::string("ab"));
    std::string inner;
    queue.ProcessMessages([&](char item) {
        queue.Enqueue(item + 2);
        // A handler may drain the queue itself. By then 'a' and 'b' have added 'c' and 'd', and
        // the inner drain sees those two and not the outer items.
        if (item == 'b') inner = Drain(queue);
    });
    EXPECT_EQ("cd", inner);
    EXPECT_EQ("", Drain(queue));
}

TEST(MessageQueueThreads, NoItemIsLostOrDoubled) {
    MessageQueue<char> queue;
    std::thread producer([&] {
        for (int i = 0; i < 3000; ++i) queue.Enqueue('a');
        // The last item marks the end for the consumer, which cannot know otherwise when the
        // producer has finished.
        queue.Enqueue('z');
    });
    std::string all;
    while (!all.ends_with('z')) all += Drain(queue);
    producer.join();
    EXPECT_EQ(std::string(3000, 'a') + 'z', all);
}

TEST(MessageQueue, FailingItemEndsTheDrainUnlessSomebodyListens) {
    MessageQueue<int> queue;
    std::vector<int> run;
    const auto failAtTwo = [&](int item) {
        run.push_back(item);
        if (item == 2) throw IOException("two");
    };
    const auto drain = [&] {
        run.clear();
        queue.Enqueue(std::vector{1, 2, 3});
        queue.ProcessMessages(failAtTwo);
        return run;
    };
    EXPECT_THROW(drain(), IOException);
    EXPECT_EQ((std::vector{1, 2}), run);
    // The items behind the failing one are dropped with it, so 3 does not turn up in a later
    // drain.
    EXPECT_EQ(0, queue.Count());

    std::vector<std::string> errors;
    queue.OnError.Add(
        [&](const std::exception_ptr& error) { errors.push_back(ExceptionExt::ErrorOf(error).what()); });
    EXPECT_EQ((std::vector{1, 2, 3}), drain());
    EXPECT_EQ((std::vector<std::string>{"two"}), errors);

    // Throws for "two" and not for its own error. That error is reported to the listeners as well,
    // and ends the drain after 2 without reaching the caller.
    queue.OnError.Add([&](const std::exception_ptr&) {
        if (errors.back() == "two") throw IOException("listener");
    });
    EXPECT_EQ((std::vector{1, 2}), drain());
    EXPECT_EQ((std::vector<std::string>{"two", "two", "listener"}), errors);
}
