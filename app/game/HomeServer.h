#pragma once

#include <filesystem>
#include <string>

#include "framework/core/stream/FileStream.h"
#include "framework/io/LanguageManager.h"
#include "gate/server/LobbyServer.h"

namespace Quen {

// A lobby on this machine, in the place of the real one. The program has to run in the project's folder. The
// server runs on threads of its own.
class HomeServer {
public:
    struct Settings {
        // Keeps the players, with KeepsPlayers. Then only one server at a time can use it; a second one
        // raises FileInUseException.
        std::filesystem::path Folder;
        bool KeepsPlayers = true;
        // Stops the server's clock at this time, in UTC. Without a value, the clock runs.
        Varnis::DateTime StandsAt = {};
        // An address of this machine in its network, or "0.0.0.0" for all of them, lets others reach the
        // server. Port is the first of three in a row; 0 takes any free ones.
        std::string Address = "127.0.0.1";
        std::uint16_t Port = 0;
        // See LobbyServer.
        int BattleSpeed = 1;
        Varnis::Rooms::Clock BattleClock = nullptr;
        std::chrono::milliseconds Silence = Gate::Server::Connection::kSilence;
    };

    // While another program has one of the three ports, the next three are tried, up to `lastPort`, and then
    // any.
    explicit HomeServer(const Settings& settings, std::uint16_t lastPort = 0);

    Gate::Server::LobbyServer& Server() noexcept { return server_; }
    // Gives an account a role with the same name, unless it has a role. Its player then goes from the login
    // straight to the lobby.
    void GiveRole(const std::string& account);
    // What a player who opens his lobby to others should know: how they join, and that nothing costs money.
    // Empty when only this machine reaches the server.
    std::string TellHowToVisit(std::string_view program, const Varnis::LanguageManager& texts) const;

private:
    const std::string address_;
    const Varnis::Ref<Varnis::IO::FileStream> lock_;  // null when no players are kept
    Gate::Server::LobbyServer server_;
};

}  // namespace Quen
