/*
 * Runs a TcpListener on the test's own io_context and checks that it goes on accepting after its
 * handler throws or the process runs out of handles.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include "framework/net/TcpClient.h"
#include "framework/net/TcpListener.h"

using namespace Varnis::Net;
using asio::ip::tcp;

TEST(TcpListenerThreads, TakeTheNextOneWhenOneFails) {
    asio::io_context context;
    int taken = 0;
    const TcpListener listener(context, "127.0.0.1", 0, [&](tcp::socket) {
        // The exception must not leave the context's run, or the second connection would not be
        // served.
        if (++taken == 1) throw Varnis::IOException("It cannot be served.");
    });
    tcp::socket first(context), second(context);
    first.connect(listener.Place());
    second.connect(listener.Place());
    while (taken < 2 && context.run_one_for(std::chrono::seconds(20)) != 0) continue;
    EXPECT_EQ(taken, 2);
}

// A connection may arrive while the process has no free handle. It is accepted once there is one.
TEST(TcpListenerThreads, WaitForFreeHandles) {
#if __has_feature(address_sanitizer)
    GTEST_SKIP()
        << "The undefined behaviour sanitizer needs free handles, too. The thread sanitizer does not.";
#endif
    asio::io_context context;
    int taken = 0;
    const TcpListener listener(context, "127.0.0.1", 0, [&](tcp::socket) { ++taken; });
    tcp::socket guest(context, tcp::v4());

    rlimit usual{};
    getrlimit(RLIMIT_NOFILE, &usual);
    // Allows no handles beyond those that are open.
    const rlimit none{static_cast<rlim_t>(guest.native_handle()) + 1, usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    guest.connect(listener.Place());
    const std::size_t steps = context.run_for(std::chrono::milliseconds(200));
    EXPECT_EQ(taken, 0);
    // The listener has to pause between its attempts. Trying again at once would take far more
    // steps in 200 milliseconds.
    EXPECT_LT(steps, 50);

    setrlimit(RLIMIT_NOFILE, &usual);
    context.restart();
    while (taken == 0 && context.run_one_for(std::chrono::seconds(20)) != 0) continue;
    EXPECT_EQ(taken, 1);
    // The first listener still holds this port.
    EXPECT_THROW(TcpListener(context, "127.0.0.1", listener.Place().port(), nullptr), Varnis::IOException);
}
