#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "app/game/ModerationServer.h"

namespace Quen {

// What clients on this machine need besides a server. Clients that start while this object exists find the
// server at `server` ("host:port") and the data of the project. The program has to run in the project's
// folder:
//
//     ClientHome home("build/lobby", "192.168.1.7:9100");
//     StartClient(application.Scenes());
//
// Needs a running application. HomeServer brings a ClientHome of its own.
class ClientHome {
public:
    // The texts of the game, a folder for each language.
    static constexpr const char* Languages = "data/templates/templates_lua/lang";
    // Only "en" and "zh_cn", spelt like that.
    static bool HasLanguage(std::string_view name);

    // Writes a list with one server, unless the file has the same content already.
    static void WriteServerList(const std::filesystem::path& file, const std::string& server);

    // The list of servers is written into `folder`.
    ClientHome(const std::filesystem::path& folder, const std::string& server);
    ~ClientHome();
    ClientHome(const ClientHome&) = delete;
    ClientHome& operator=(const ClientHome&) = delete;

private:
    const ModerationServer moderation_;
};

}  // namespace Quen
