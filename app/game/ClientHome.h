#pragma once

#include <filesystem>
#include <string>

#include "app/game/ModerationServer.h"

namespace Quen {

// What clients on this machine need besides a server. Clients that start while this object exists find the
// server at `server` ("host:port") and the data of the project. Needs a running application, which runs in
// the project's folder.
class ClientHome {
public:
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
