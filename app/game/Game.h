#pragma once

#include <optional>
#include <string>

#include "app/game/ClientHome.h"
#include "app/game/HomeServer.h"
#include "platform/engine/Application.h"

namespace Quen {

// The game, from its types to its login. Players, tests and tools all start it by this class, and only say
// what differs between them:
//
//     Game game({.Machine = {.window = window}, .Lobby = {.Folder = "build/lobby"}});
//     game.Start();
//     Engine::Application::Current().Loop().Run();
//
// The program has to run in the project's folder.
class Game {
public:
    struct Settings {
        // The platform is always that of the players. So are the web and the publisher, unless they are
        // given.
        Engine::Application::Settings Machine = {};
        // A lobby on this machine.
        HomeServer::Settings Lobby = {};
        // "host:port" of a lobby that is open already. Then this game opens none.
        std::string Server = {};
        // Empty for the one of the last start, or else the one of the machine.
        std::string Language = {};
    };

    // Registers all types, makes the application, and opens the lobby. With Machine.packagedData, it opens
    // none: an installed game finds the way to its lobby and its data in its package.
    explicit Game(const Settings& settings);

    // Starts the client, with all windows, in the scene that runs now. The login opens within the next
    // frames. In debug builds, five quick presses at the same place open the log.
    void Start();

    // Only where this game has opened one.
    HomeServer& Lobby() { return *lobby_; }

private:
    // It outlives the application, as all servers do.
    std::optional<HomeServer> lobby_;
    Engine::Application application_;
    std::optional<ClientHome> data_;
};

}  // namespace Quen
