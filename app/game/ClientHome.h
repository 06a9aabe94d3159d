#pragma once

#include <filesystem>
#include <string>

#include "app/game/ModerationServer.h"

namespace Quen {

// What clients on this machine need besides a server. Those that start while it lives find the one at that
// address ("host:port"), and the data of the project, in whose folder the program runs:
//
//     ClientHome home("build/lobby", "192.168.1.7:9100");
//     StartClient(application.Scenes());
//
// There has to be an application. Whoever has a HomeServer needs no other home.
class ClientHome {
public:
    // The texts of the game, a folder for each language.
    static constexpr const char* Languages = "data/templates/templates_lua/lang";

    // A list with one server. A file that says so already stays untouched.
    static void WriteServerList(const std::filesystem::path& file, const std::string& server);

    // The folder gets the list of servers.
    ClientHome(const std::filesystem::path& folder, const std::string& server);
    ~ClientHome();
    ClientHome(const ClientHome&) = delete;
    ClientHome& operator=(const ClientHome&) = delete;

private:
    const ModerationServer moderation_;
};

}  // namespace Quen
