/*
 * Checks when a state changes and tells its listeners, and that the atomic kind loses no change
 * when two threads count at once.
 */
#include <gtest/gtest.h>
#include <thread>
#include <vector>

#include "framework/core/base/Text.h"
#include "framework/core/time/State.h"

using namespace Varnis;

TEST(State, TellsOnlyRealChanges) {
    State<Text> state(nullptr);
    std::vector<std::pair<Text, Text>> changes;
    state.OnChanged.Add([&](const Text& before, const Text& now) {
        // The new value is in place before the listeners are called.
        EXPECT_EQ(now, state.Value());
        changes.emplace_back(before, now);
    });
    EXPECT_FALSE(state.Update(nullptr));
    EXPECT_TRUE(state.Update("idle"));
    EXPECT_FALSE(state.Update("idle"));
    EXPECT_FALSE(state.CompareChangeState("run", "jump"));
    // Unlike Update, a matching compare tells the listeners even if the value stays the same.
    EXPECT_TRUE(state.CompareChangeState("idle", "idle"));
    EXPECT_EQ((std::vector<std::pair<Text, Text>>{{nullptr, "idle"}, {"idle", "idle"}}), changes);
}

TEST(AtomicStateThreads, LosesNoChange) {
    AtomicState<int> state(0);
    int calls = 0;
    // The counter is a plain int, so 2000 relies on listener calls that do not overlap.
    state.OnChanged.Add([&](int, int) { ++calls; });
    const auto count = [&] {
        for (int i = 0; i < 1000; ++i) {
            // If the other thread changes the value after this read, the compare fails and the
            // loop reads again.
            int seen = state.Value();
            while (!state.CompareChangeState(seen, seen + 1)) seen = state.Value();
        }
    };
    std::thread other(count);
    count();
    other.join();
    EXPECT_EQ(2000, state.Value());
    EXPECT_EQ(2000, calls);
}
