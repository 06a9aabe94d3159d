#pragma once

#include <filesystem>
#include <string>

#include "app/core/YiDunManager.h"
#include "framework/net/http/server/HttpServer.h"

namespace Play {

// Everything outside the game that it needs before the login, on this machine: an update server with the
// project's data and bundles, the announcement (announcement.xml beside this file), and the package of an app
// that knows this server.
class LocalServer {
public:
    struct Settings {
        // Has all its files.
        std::filesystem::path Folder;
        // The game server that the data names, "host:port".
        std::string GameServer;
        // Checks what players type.
        Quen::YiDunManager::Settings Moderation = {};
    };

    // Packs all that. The package carries a part of the release that was there when it was made.
    explicit LocalServer(const Settings& settings);

    std::string Address() const { return server_.AddressOf("/"); }
    // The package lies there as soon as the server is up.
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
