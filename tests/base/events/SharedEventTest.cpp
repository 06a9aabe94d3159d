/*
 * Calls one event from four threads, two of which also subscribe and unsubscribe, to show that a
 * lasting listener misses no call.
 */
#include <gtest/gtest.h>

#include "base/events/SharedEvent.h"

namespace Varnis {
namespace {

TEST(SharedEventThreads, ListenersComeAndGoDuringCalls) {
    SharedEvent<> event;
    std::atomic<int> lasting = 0, brief = 0;
    const Subscription kept = event.Subscribe([&] { ++lasting; });
    std::vector<std::thread> threads;
    for (int i = 0; i < 2; ++i) {
        threads.emplace_back([&] {
            for (int call = 0; call < 2000; ++call) event();
        });
        threads.emplace_back([&] {
            for (int call = 0; call < 2000; ++call) {
                const auto captured = std::make_shared<int>(1);
                const Subscription subscription = event.Subscribe([&, captured] { brief += *captured; });
                event();
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(lasting, 8000);
    // Each of the 4000 brief listeners hears at least the call of its own thread. Calls of other
    // threads may add to that.
    EXPECT_GE(brief, 4000);
}

}  // namespace
}  // namespace Varnis
