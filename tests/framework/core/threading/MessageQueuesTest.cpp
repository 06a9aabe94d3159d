/*
 * Checks three kinds of message queue. The typed tests run the same steps on each kind through a
 * common fixture: order, insertion, and items added during a drain. The later tests pin down where
 * they differ when a handler throws: two raise the error and drop the remaining items, while
 * SingleThreadMessageQueue reports it to OnError and goes on.
 */
#include <gtest/gtest.h>
#include <string>
#include <thread>
#include <vector>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/collections/MessageQueue.h"
#include "framework/core/threading/MessageQueues.h"

using namespace Varnis;
using namespace Varnis::Threading;

namespace {

// The three queues behind one constructor, so that what they share is tested once.
template <class Queue>
class MessageQueues : public testing::Test {
protected:
    // Picks the constructor at compile time: queues that can be built from a pool get it, the
    // others are built without arguments. The new queue is returned directly, so it need not be
    // copyable or movable.
    static Queue Make(SingleThreadCollectionPool& pool) {
        if constexpr (std::is_constructible_v<Queue, SingleThreadCollectionPool&>) {
            return Queue(pool);
        } else {
            return Queue();
        }
    }

    std::string Drain() {
        std::string order;
        queue_.ProcessMessages([&](char item) { order += item; });
        return order;
    }

    // Has to be declared before the queue, because members are initialized in this order and Make
    // uses the pool. In the reverse order of destruction the pool also outlives the queue.
    SingleThreadCollectionPool pool_;
    Queue queue_ = Make(pool_);
};

using Kinds = testing::Types<MessageQueue<char>, SyncMessageQueue<char>, SingleThreadMessageQueue<char>>;
// Instantiates each TYPED_TEST of this suite once for every type in the list.
TYPED_TEST_SUITE(MessageQueues, Kinds);

}  // namespace

TYPED_TEST(MessageQueues, RunsWhatIsPendingInOrder) {
    // The fixture's base depends on the type parameter, so its members are found through `this->`
    // and not by their bare names.
    EXPECT_EQ("", this->Drain());
    for (char item : {'a', 'b', 'c'}) this->queue_.Enqueue(item);
    this->queue_.Insert(0, 'x');
    // "xabc" has four items, so 4 appends. After that, 6 lies beyond the five items.
    this->queue_.Insert(4, 'y');
    EXPECT_THROW(this->queue_.Insert(6, '!'), IndexOutOfRangeException);
    EXPECT_THROW(this->queue_.Insert(-1, '!'), IndexOutOfRangeException);
    EXPECT_EQ("xabcy", this->Drain());

    this->queue_.Enqueue('d');
    this->queue_.Clear();
    EXPECT_EQ("", this->Drain());
}

TYPED_TEST(MessageQueues, ItemsAddedDuringADrainWaitForTheNext) {
    this->queue_.Enqueue('a');
    int calls = 0;
    const auto again = [&](char item) {
        ++calls;
        // Every call adds another item. A drain that also ran new items would go on from 'b' to
        // 'c' and further, so one call shows that it stops at what was pending when it began.
        this->queue_.Enqueue(item + 1);
    };
    this->queue_.ProcessMessages(again);
    EXPECT_EQ(1, calls);
    EXPECT_EQ("b", this->Drain());
}

template <class Queue>
void ExpectAllToArriveOnce(Queue& queue) {
    // The producer runs on its own thread while the calling thread drains. 'z' is queued last and
    // ends the loop, so a lost, doubled or misplaced item shows in the final comparison.
    std::thread producer([&] {
        for (int i = 0; i < 3000; ++i) queue.Enqueue('a');
        queue.Enqueue('z');
    });
    std::string all;
    while (!all.ends_with('z')) queue.ProcessMessages([&](char item) { all += item; });
    producer.join();
    EXPECT_EQ(std::string(3000, 'a') + 'z', all);
}

TEST(MessageQueuesThreads, NoItemIsLostOrDoubled) {
    SingleThreadCollectionPool pool;
    MessageQueue<char> plain;
    SyncMessageQueue<char> sync(pool);
    SingleThreadMessageQueue<char> reporting(pool);
    ExpectAllToArriveOnce(plain);
    ExpectAllToArriveOnce(sync);
    ExpectAllToArriveOnce(reporting);
}

TEST(SyncMessageQueue, FailingItemEndsTheDrain) {
    SingleThreadCollectionPool pool;
    SyncMessageQueue<int> queue(pool);
    queue.Enqueue(std::vector{1, 2, 3});
    std::vector<int> run;
    const auto failAtTwo = [&](int item) {
        run.push_back(item);
        if (item == 2) throw IOException();
    };
    EXPECT_THROW(queue.ProcessMessages(failAtTwo), IOException);
    queue.Enqueue(4);
    queue.ProcessMessages(failAtTwo);
    // The first drain stopped at 2 and dropped 3, which is why 4 follows directly. `run` is not
    // cleared in between.
    EXPECT_EQ((std::vector{1, 2, 4}), run);
    // A single list lies in the pool afterwards, although the first drain ended by an exception.
    EXPECT_EQ(1, pool.GetPool(PooledTypeOf<AutoReleaseList<int>>())->StackCount());
}

TEST(SingleThreadMessageQueue, FailingItemIsReportedAndTheDrainGoesOn) {
    SingleThreadCollectionPool pool;
    SingleThreadMessageQueue<int> queue(pool);
    std::vector<int> run;
    const auto failAtTwo = [&](int item) {
        run.push_back(item);
        if (item == 2) throw IOException("two");
    };
    // Clears the record first, so each result shows one drain alone. `errors`, in contrast, grows
    // over the whole test.
    const auto drain = [&] {
        run.clear();
        for (int item : {1, 2, 3}) queue.Enqueue(item);
        queue.ProcessMessages(failAtTwo);
        return run;
    };
    // Even with nobody listening, the failure is not raised here and 3 still runs.
    EXPECT_EQ((std::vector{1, 2, 3}), drain());

    std::vector<std::string> errors;
    queue.OnError.Add(
        [&](const std::exception_ptr& error) { errors.push_back(ExceptionExt::ErrorOf(error).what()); });
    EXPECT_EQ((std::vector{1, 2, 3}), drain());
    EXPECT_EQ((std::vector<std::string>{"two"}), errors);

    // A listener that throws does end the drain. Its error goes to the listeners too, so the check
    // for "two" keeps it from throwing again for its own error. The caller sees no exception:
    // drain returns 1 and 2.
    queue.OnError.Add([&](const std::exception_ptr&) {
        if (errors.back() == "two") throw IOException("listener");
    });
    EXPECT_EQ((std::vector{1, 2}), drain());
    EXPECT_EQ((std::vector<std::string>{"two", "two", "listener"}), errors);
}

TEST(MessageQueue, CountsPendingItems) {
    MessageQueue<int> queue;
    queue.Enqueue(1);
    queue.Enqueue(2);
    EXPECT_EQ(2, queue.Count());
    EXPECT_THROW(queue.ProcessMessages([](int) { throw IOException(); }), IOException);
    // The handler threw at the first item, yet the second is gone as well.
    EXPECT_EQ(0, queue.Count());
}
