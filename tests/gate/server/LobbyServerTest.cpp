#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "gate/server/LobbyServer.h"
#include "tests/framework/core/threading/RecordedLog.h"

namespace Gate::Server {
namespace {

TEST(LobbyServer, GoesOnWhateverFails) {
    RecordedLog::Take();
    LobbyServer server;
    server.WithPlayers(
        [](const Players& players) { players.Lobby().Post([] { throw Varnis::Exception("It fails."); }); });
    // The first of these can come before the failure, the second one comes after it.
    int calls = 0;
    for (int i = 0; i < 2; ++i) server.WithPlayers([&](Players&) { ++calls; });
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(RecordedLog::Take().size(), 1u);
}

}  // namespace
}  // namespace Gate::Server
