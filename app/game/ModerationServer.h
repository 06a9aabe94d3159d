#pragma once

#include "app/core/YiDunManager.h"
#include "framework/net/http/server/HttpServer.h"
#include "tables/sheets/UnkindWords.h"

namespace Quen {

// Replaces the web service that YiDunManager asks, on this machine. It refuses texts with banned words.
// Requests that are signed with another key get an error.
class ModerationServer {
public:
    ModerationServer();

    // The settings with which YiDunManager finds this server.
    YiDunManager::Settings Service() const;

private:
    std::string Answer(const Varnis::Http::HttpServer::Request& request) const;

    const Kavra::Data::UnkindWords words_;
    const std::string key_;
    Varnis::Http::HttpServer server_;
};

}  // namespace Quen
