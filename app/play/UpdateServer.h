#pragma once

#include <filesystem>
#include <string>

#include "app/core/YiDunManager.h"
#include "framework/net/http/server/HttpServer.h"

namespace Play {

// All that the game needs from outside before the login, on this machine: an update server with the project's
// data and bundles, the announcement (announcement.xml beside this file), and the package of an app that
// knows this server.
class UpdateServer {
public:
    struct Settings {
        // Where all files of the server and the package are.
        std::filesystem::path Folder;
        // The game server that the data names, "host:port".
        std::string GameServer;
        // The service that checks what players type.
        Quen::YiDunManager::Settings Moderation = {};
    };

    // Packs what has changed. The archive in the package stays that of the release for which the package was
    // first made.
    explicit UpdateServer(const Settings& settings);

    std::string Address() const { return server_.AddressOf("/"); }
    // The folder of the package, which is complete once the constructor has ended.
    static std::filesystem::path PackageIn(const std::filesystem::path& folder) { return folder / "package"; }

    // The archive in the package.
    static constexpr std::string_view kPackagedArchive = "data-001.mpq";

private:
    void MakePackage(const std::filesystem::path& release,
                     const Quen::YiDunManager::Settings& moderation) const;

    const std::filesystem::path package_;
    Varnis::Http::HttpServer server_;
};

}  // namespace Play
