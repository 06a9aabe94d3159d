#pragma once

#include <filesystem>

#include "app/game/ModerationServer.h"
#include "gate/server/LocalServer.h"

namespace Quen {

// The lobby on this machine, for players without the real one. Clients that start while it lives find it, and
// the data of the project, in whose folder the program runs:
//
//     HomeServer home({.Folder = "build/lobby"});
//     StartClient(application.Scenes());
//
// There has to be an application. The server's part has its own threads.
class HomeServer {
public:
    struct Settings {
        // Has the list of servers and, if they are kept, the players.
        std::filesystem::path Folder;
        bool KeepsPlayers = true;
        // In UTC; the server's clock stands there. As long as nothing is said, it goes.
        Varnis::DateTime StandsAt = {};
    };

    explicit HomeServer(const Settings& settings);
    ~HomeServer();
    HomeServer(const HomeServer&) = delete;
    HomeServer& operator=(const HomeServer&) = delete;

    Gate::Server::LocalServer& Server() noexcept { return server_; }

private:
    Gate::Server::LocalServer server_;
    const ModerationServer moderation_;
};

}  // namespace Quen
