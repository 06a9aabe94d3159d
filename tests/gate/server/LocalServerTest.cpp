#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "gate/server/LocalServer.h"
#include "tests/framework/core/threading/RecordedLog.h"

namespace Gate::Server {
namespace {

TEST(LocalServer, GoesOnWhateverFails) {
    RecordedLog::Take();
    LocalServer server;
    server.WithPlayers([](const Players& players) {
        players.Lobby().Post([] { throw Varnis::Exception("It fails."); });
    });
    bool goesOn = false;
    server.WithPlayers([&](Players&) { goesOn = true; });
    EXPECT_TRUE(goesOn);
    EXPECT_EQ(RecordedLog::Take().size(), 1u);
}

}  // namespace
}  // namespace Gate::Server
