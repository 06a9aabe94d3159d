/*
 * Checks that items waiting in a DrainQueue can be withdrawn one by one, copied while they stay
 * queued, and moved out together, after which there is nothing left to withdraw.
 */
#include <gtest/gtest.h>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/threading/DrainQueue.h"

using namespace Varnis;

TEST(DrainQueue, PendingItemsCanBeSeenAndTakenBack) {
    DrainQueue<int> queue;
    queue.EnqueueAll(std::vector{1, 2, 3});
    EXPECT_TRUE(queue.TryRemove(2));
    EXPECT_FALSE(queue.TryRemove(2));
    std::vector<int> pending;
    EXPECT_TRUE(queue.TryCopyTo(pending));
    EXPECT_EQ((std::vector{1, 3}), pending);
    ArrayList<int> taken;
    queue.Take(taken);
    EXPECT_EQ(pending, taken.ToArray());
    EXPECT_FALSE(queue.TryRemove(1));
}
