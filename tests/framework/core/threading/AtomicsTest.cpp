/*
 * Checks holders of values that threads share: numbers, references, ranges, identifiers and values
 * made on demand. Tests on a single thread pin down return values and edge cases. The tests that
 * use RunOnThreads end with a total that a lost or doubled step would change.
 */
#include <functional>
#include <gtest/gtest.h>
#include <limits>
#include <thread>
#include <vector>

#include "framework/core/base/Text.h"
#include "framework/core/threading/AtomicNumber.h"
#include "framework/core/threading/AtomicRangeValue.h"
#include "framework/core/threading/AtomicReference.h"
#include "framework/core/threading/IDGenerator.h"
#include "framework/core/threading/LazyReference.h"

using namespace Varnis;
using namespace Varnis::Concurrent;

namespace {

// Returns after every thread has ended, so the caller can read the results without a lock and
// `work` may refer to the caller's variables.
void RunOnThreads(int count, const std::function<void()>& work) {
    std::vector<std::thread> threads;
    for (int i = 0; i < count; ++i) threads.emplace_back(work);
    for (std::thread& thread : threads) thread.join();
}

}  // namespace

TEST(AtomicNumber, ReturnsOldAndNewNumbers) {
    AtomicInteger number(5);
    // The number goes 5, 6, 7, 4, 9: GetAnd... returns the number before the step, ...AndGet the
    // one after it.
    EXPECT_EQ(5, number.GetAndIncrement());
    EXPECT_EQ(7, number.IncrementAndGet());
    EXPECT_EQ(7, number.GetAndAdd(-3));
    EXPECT_EQ(4, number.GetAndSet(9));
    EXPECT_FALSE(number.CompareAndSet(6, 1));
    EXPECT_TRUE(number.CompareAndSet(9, std::numeric_limits<std::int32_t>::max()));
    // Counting past the largest number wraps around to the smallest instead of raising an error.
    EXPECT_EQ(std::numeric_limits<std::int32_t>::min(), number.IncrementAndGet());
}

TEST(AtomicNumber, OperatorsChangeTheSharedHolder) {
    AtomicLong number(10);
    AtomicLong& other = number;
    // Each operator returns the holder, so the chain works on one number: 10 + 5 = 15, 15 * 3 =
    // 45, 45 - 1 = 44. The ++ binds tighter than /=, so 45 / 4 = 11 comes last.
    ++(((number += 5) *= 3) -= 1) /= 4;
    EXPECT_EQ(11, other.Value());
    EXPECT_THROW(number /= 0, DivideByZeroException);
    EXPECT_EQ("11", number.ToString());
}

TEST(AtomicNumberThreads, LockMakesSeveralOperationsOneStep) {
    AtomicLong number(0);
    RunOnThreads(4, [&] {
        for (int i = 0; i < 500; ++i) {
            // Without the lock, another thread could step in between Value and SetValue and its
            // change would be overwritten. Each turn adds 2, so 4 threads with 500 turns give
            // 4000.
            const std::scoped_lock lock(number.Lock());
            number.SetValue(number.Value() + 1);
            ++number;
        }
    });
    EXPECT_EQ(4000, number.Value());
}

TEST(AtomicReference, ReplacesByValueAndByPredicate) {
    AtomicReference<Text> name;
    // Update reports whether the value changed, and null in place of null is no change.
    EXPECT_FALSE(name.Update(nullptr));
    EXPECT_EQ("", name.ToString());
    bool exist = true;
    int made = 0;
    // Counts its calls, to show that the second GetOrCreate takes the stored value and makes none.
    const auto create = [&] { return ++made, Text("first"); };
    EXPECT_EQ("first", name.GetOrCreate(exist, create));
    EXPECT_FALSE(exist);
    EXPECT_EQ("first", name.GetOrCreate(exist, create));
    EXPECT_TRUE(exist);
    EXPECT_EQ(1, made);
    EXPECT_FALSE(name.Update("first"));
    EXPECT_TRUE(name.Update("second"));

    const auto startsWithS = [](const Text& text) { return text.View().starts_with('s'); };
    Text old = "?";
    // With a predicate, `old` receives the value that was replaced, or null when the predicate
    // refused it.
    EXPECT_TRUE(name.CompareAndSet(startsWithS, old, "third"));
    EXPECT_EQ("second", old);
    EXPECT_FALSE(name.CompareAndSet(startsWithS, old, "fourth"));
    EXPECT_TRUE(old.IsNull());
    EXPECT_FALSE(name.CompareAndSet("x", "fourth"));
    // CompareNotAndSet is the opposite test: it replaces the value when it differs from the first
    // argument.
    EXPECT_FALSE(name.CompareNotAndSet("third", "fourth"));
    EXPECT_TRUE(name.CompareNotAndSet("x", "fourth"));
    // TryUpdate returns the new value, while GetAndSet below returns the one it replaced.
    EXPECT_EQ("fourth!", name.TryUpdate([](const Text& text) { return text.Str() + "!"; }));
    EXPECT_EQ("fourth!", name.GetAndSet(nullptr));
}

TEST(AtomicReferenceThreads, UpdatesLoseNothing) {
    AtomicReference<Ref<int>> shared;
    RunOnThreads(3, [&] {
        for (int i = 0; i < 500; ++i) {
            // One 0 has to win for all threads. Storing a second one later would throw away what
            // was added by then.
            shared.GetOrCreate([] { return MakeRef<int>(0); });
            shared.TryUpdate([](const Ref<int>& value) { return MakeRef<int>(*value + 1); });
        }
    });
    EXPECT_EQ(1500, *shared.Value());
}

TEST(IDGenerator, StaysAboveRegisteredIdentifiers) {
    IDGenerator ids;
    EXPECT_EQ(1u, ids.NextID());
    // Registering 10 lifts the counter, so 11 follows. Registering the lower 5 does not pull it
    // back, and 12 follows.
    EXPECT_EQ(10u, ids.Regist(10));
    EXPECT_EQ(11u, ids.NextID());
    EXPECT_EQ(5u, ids.Regist(5));
    EXPECT_EQ(12u, ids.NextID());
}

TEST(LazyReferenceThreads, TriesUntilTheFactorySucceedsOnce) {
    int calls = 0;
    LazyReference<std::vector<int>> lazy([&] {
        // The first call fails and is not remembered as the value, so a later access tries again.
        // The three threads together cause one more call, which makes 2.
        if (++calls == 1) throw IOException();
        return std::vector<int>{1, 2, 3};
    });
    EXPECT_THROW(lazy.Value(), IOException);
    RunOnThreads(3, [&] { EXPECT_EQ(3u, lazy.Value().size()); });
    EXPECT_EQ(2, calls);
}

TEST(AtomicRangeValue, StaysInItsBounds) {
    // The two bounds may come in either order, here 100 before 0 and in the next test 5 before 10.
    // The value 150 is cut to 100.
    AtomicRangeValue range(150, 100, 0);
    EXPECT_EQ("100/100", range.ToString());
    EXPECT_EQ("100%", range.ToStringPercent());
    range.SetRange(0, 100, 50);
    // With true the value keeps its share of the range: 50 of 100 becomes 100 of 200.
    range.SetMax(200, true);
    EXPECT_EQ(100, range.Value());
    // A maximum below the minimum is ignored.
    range.SetMax(-1, false);
    EXPECT_EQ(200, range.Max());
    // The new minimum lifts the value from 100 to 150. The text counts from the minimum, so it
    // shows 0 of 200 - 150 = 50.
    range.SetMin(150);
    EXPECT_EQ("0/50", range.ToString());
    // Add tells whether the value moved: 150 + 60 stops at 200, and from there 1 more changes
    // nothing.
    EXPECT_TRUE(range.Add(60));
    EXPECT_FALSE(range.Add(1));
    EXPECT_EQ(1, range.Rate());
    range.Reset(10);
    EXPECT_EQ("0%", range.ToStringPercent());
}

TEST(AtomicRangeValue, EmptyRangesAndBoundsWithoutZeroAreSound) {
    AtomicRangeValue above(0, 5, 10);
    EXPECT_EQ(5, above.Value());
    // A range without width counts as full, which avoids dividing by zero.
    AtomicRangeValue empty(0, 0, 0);
    EXPECT_EQ("100%", empty.ToStringPercent());
    EXPECT_EQ(1, empty.Rate());
    // Although the empty range had rate 1, widening it leaves the value at 0 and does not move it
    // to 10.
    empty.SetMax(10, true);
    EXPECT_EQ(10, empty.Max());
    EXPECT_EQ(0, empty.Value());
}

TEST(AtomicRangeValueThreads, AddsLoseNothing) {
    AtomicRangeValueF range(0, 0, 1e6);
    RunOnThreads(3, [&] {
        for (int i = 0; i < 1000; ++i) {
            // 0.5 has an exact binary form, so the sum 3 * 1000 * 0.5 can be compared with 1500
            // without a tolerance.
            range.Add(0.5);
            EXPECT_LE(range.Rate(), 1);
        }
    });
    EXPECT_EQ(1500, range.Value());
}
