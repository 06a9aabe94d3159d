/*
 * Counts how often a chat client connects within an hour of simulated time, first before any login
 * was accepted and then after one.
 */
#include "framework/messaging/ChatClient.h"
#include "tests/framework/net/wire/FakeTransport.h"
#include "tests/framework/net/wire/ManualClock.h"

namespace Varnis::Messaging {
namespace {

using WireClient::CloseReason;
using WireClient::FakeTransport;
using WireClient::FakeTransports;

TEST(ChatClientTest, KnocksRarelyWhereThereMayBeNoHub) {
    ManualClock clock;
    const FakeTransports transports;
    ChatClient chat({.Entrance = [] { return ChatClient::Door{"server", 1, "token"}; }});
    FakeTransport& server = transports.Last();
    // How often the client knocks within an hour, when each of its connections is cut.
    const auto knocks = [&] {
        int count = 0;
        for (int second = 0; second < 3600; ++second) {
            clock.Advance(1000);
            chat.Update();
            if (!server.IsConnected()) continue;
            ++count;
            server.Close(CloseReason::Disconnect);
        }
        return count;
    };
    chat.Login("ann", [](const std::string&) {});
    // Fewer than 25 attempts in 3600 seconds means more than 144 seconds between them on average.
    // After a login, more than 350 means about ten seconds.
    EXPECT_LT(knocks(), 25);

    // The last connection was cut while counting, so the next attempt must come before the server
    // can accept.
    while (!server.IsConnected()) {
        clock.Advance(1000);
        chat.Update();
    }
    server.Accept(MakeRef<EnterResponse>());
    chat.Update();
    EXPECT_GT(knocks(), 350) << "whoever was in comes back soon";
}

}  // namespace
}  // namespace Varnis::Messaging
