/*
 * Checks that a parallel loop reaches every item, and that a failure ends it early with the error
 * of the first failing item in list order.
 */
#include <gtest/gtest.h>
#include <numeric>

#include "framework/core/base/Exceptions.h"
#include "framework/core/threading/ForEachAtOnce.h"
#include "tests/framework/core/base/ErrorOf.h"

using namespace Varnis;

TEST(ForEachAtOnceThreads, CallsForEveryItemUntilOneFails) {
    std::vector<int> items(1000);
    std::iota(items.begin(), items.end(), 0);
    ForEachAtOnce(items, [](int& item) { item *= 2; });
    for (int i = 0; i < 1000; ++i) EXPECT_EQ(items[static_cast<std::size_t>(i)], 2 * i);

    std::atomic<int> calls = 0;
    const auto fail = [&](int item) {
        ++calls;
        // Of the items that fail, the later ones fail first.
        if (item >= 20) std::this_thread::sleep_for(std::chrono::milliseconds(item < 22 ? 20 : 0));
        if (item >= 20) throw Exception(std::to_string(item));
    };
    // The items are now 0, 2, 4 and so on. Item 20 sleeps before it fails while 22 and later fail
    // at once, yet 20 is the one reported.
    EXPECT_EQ(ErrorOf([&] { ForEachAtOnce(items, fail); }), "20");
    EXPECT_LT(calls, 1000);
    items.clear();
    ForEachAtOnce(items, fail);
}
