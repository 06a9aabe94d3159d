#pragma once

#include <filesystem>
#include <optional>

#include "app/game/ClientHome.h"
#include "framework/core/stream/FileStream.h"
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
        // Has the list of servers and, if they are kept, the players: of one server at a time. Another one
        // gets a FileInUseException.
        std::filesystem::path Folder;
        bool KeepsPlayers = true;
        // Otherwise clients find the way and their data by themselves, as installed ones do.
        bool HasClientHome = true;
        // In UTC; the server's clock stands there. As long as nothing is said, it goes.
        Varnis::DateTime StandsAt = {};
        // Others reach the server when this is an address of the machine in their network, or "0.0.0.0" for
        // all that it has. 0 takes any port.
        std::string Address = "127.0.0.1";
        std::uint16_t Port = 0;
        // See LocalServer.
        int BattleSpeed = 1;
        Varnis::Rooms::Clock BattleClock = nullptr;
        std::chrono::milliseconds Silence = Gate::Server::Connection::kSilence;
    };

    explicit HomeServer(const Settings& settings);

    Gate::Server::LocalServer& Server() noexcept { return server_; }
    // Gives that account a role of its name, unless it has one: then its player goes from the login straight
    // to the lobby.
    void GiveRole(const std::string& account);
    // For the one who opens it to others: by which program they come in, and what he should know. Empty when
    // only this machine reaches it.
    std::string TellHowToVisit(std::string_view program) const;

private:
    const std::string address_;
    const Varnis::Ref<Varnis::IO::FileStream> lock_;  // null when no players are kept
    Gate::Server::LocalServer server_;
    std::optional<ClientHome> clients_;
};

}  // namespace Quen
